#pragma once

// The buildup that a kind of weapon fills on its targets.
enum class HandHeldMechanicType {
    None = 0,
    Bleed,
    Stun,
    Penetrate,
    Poison,
    Rend,
    Weaken,
};
