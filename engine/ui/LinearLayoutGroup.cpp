/*
 * Measures and places children in a row or column. SizesOf gives a child's minimum, preferred and
 * flexible size; Measure adds these up along the group's direction and takes the largest across
 * it. Arrange reads that sum back through Wish, so Measure must have run on the same axis. It
 * shrinks children towards their minimum when room is short and shares out what is left over.
 */
#include "engine/ui/LinearLayoutGroup.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::LinearLayoutGroup, Engine::LayoutGroup)
    FIELD(_spacing)
    FIELD(_controlsWidth)
    FIELD(_controlsHeight)
    FIELD(_expandsWidth)
    FIELD(_expandsHeight)
END
REFLECT(Engine::HorizontalLayoutGroup, Engine::LinearLayoutGroup)
END
REFLECT(Engine::VerticalLayoutGroup, Engine::LinearLayoutGroup)
END

namespace Engine {

void LinearLayoutGroup::SetSpacing(float spacing) {
    _spacing = spacing;
    MarkLayout();
}

LinearLayoutGroup::Sizes LinearLayoutGroup::SizesOf(const RectTransform& member, Axis axis) const {
    Sizes sizes{};
    if (Controls(axis)) {
        const RoomWish& wish = member.MeasuredWish(axis);
        // Numbers below 0 mean no wish and count as 0.
        sizes = {std::max(wish.Minimum, 0.0f), std::max(wish.Preferred, 0.0f), std::max(wish.Flexible, 0.0f)};
    } else {
        // Minimum and preferred are the same, so the slot of a child that keeps its own size
        // doesn't shrink.
        sizes.Minimum = sizes.Preferred = Along(member.Size(), axis);
    }
    if (Expands(axis)) sizes.Flexible = std::max(sizes.Flexible, 1.0f);
    return sizes;
}

void LinearLayoutGroup::Measure(Axis axis) {
    const auto& members = Rectangle().Members();
    const auto padding = static_cast<float>(PaddingAlong(axis));
    RoomWish wish{0, 0, 0, 0};
    for (const RectTransform* member : members) {
        const Sizes sizes = SizesOf(*member, axis);
        if (axis == Direction()) {
            wish.Minimum += sizes.Minimum + _spacing;
            wish.Preferred += sizes.Preferred + _spacing;
            wish.Flexible += sizes.Flexible;
        } else {
            wish.Minimum = std::max(wish.Minimum, sizes.Minimum);
            wish.Preferred = std::max(wish.Preferred, sizes.Preferred);
            wish.Flexible = std::max(wish.Flexible, sizes.Flexible);
        }
    }
    // Each child added a spacing, one more than there are gaps.
    const float extra = padding - (axis == Direction() && !members.empty() ? _spacing : 0);
    wish.Minimum += extra;
    // Arrange relies on preferred not being below the minimum when it clamps.
    wish.Preferred = std::max(wish.Preferred + extra, wish.Minimum);
    SetWish(axis, wish);
}

void LinearLayoutGroup::Arrange(Axis axis) {
    const auto& members = Rectangle().Members();
    const float room = Along(Rectangle().Size(), axis) - static_cast<float>(PaddingAlong(axis));
    const float fraction = FractionOf(ChildAlignment(), axis);
    // In a slot of this length, which a child may fill only in part.
    const auto place = [&](RectTransform& member, float start, float slot) {
        const float size = Controls(axis) ? slot : Along(member.Size(), axis);
        member.Place(axis, start + (slot - size) * fraction, size);
    };

    if (axis != Direction()) {
        for (std::size_t i = 0; i < members.size(); ++i) {
            const Sizes sizes = SizesOf(*members[i], axis);
            // A flexible child fills the group across; others stop at their preferred size.
            // Neither goes below its minimum.
            const float slot = sizes.Flexible > 0 ? std::max(room, sizes.Minimum)
                                                  : std::clamp(room, sizes.Minimum, std::max(sizes.Preferred, sizes.Minimum));
            place(*members[i], StartOf(axis, slot), slot);
        }
        return;
    }

    const RoomWish total = Wish(axis);
    const auto padding = static_cast<float>(PaddingAlong(axis));
    const float surplus = room - (total.Preferred - padding);
    // Room 310 for two children that prefer 100, with spacing 10 and flexible sizes 1 and 3:
    // surplus 100, share 25, slots 125 and 175.
    const float share = surplus > 0 && total.Flexible > 0 ? surplus / total.Flexible : 0;
    const float shrinkable = total.Preferred - total.Minimum;
    // With minimum 50 and preferred 100 each, spacing 10 and room 160, surplus is -50 and
    // shrinkable 100, so both get 50 + 50 * 0.5 = 75. At 0 they keep their minimum and may stick
    // out.
    const float grown = surplus >= 0 || shrinkable <= 0 ? 1 : std::max(1 + surplus / shrinkable, 0.0f);
    const float used = std::clamp(room, total.Minimum - padding, total.Preferred - padding);
    // A shared surplus fills the whole room, so nothing is left to align.
    float position = share > 0 ? static_cast<float>(PaddingBefore(axis)) : StartOf(axis, used);
    // By index: placing a child may cause another pass over this group.
    for (std::size_t i = 0; i < members.size(); ++i) {
        const Sizes sizes = SizesOf(*members[i], axis);
        const float slot = sizes.Minimum + (std::max(sizes.Preferred, sizes.Minimum) - sizes.Minimum) * grown + sizes.Flexible * share;
        place(*members[i], position, slot);
        position += slot + _spacing;
    }
}

}
