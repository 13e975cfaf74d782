#pragma once

namespace UI::Noticeboard {

// The look of the button below a notice.
enum class NoticeboardEntryButtonType { Gray = 0, Red };

}
