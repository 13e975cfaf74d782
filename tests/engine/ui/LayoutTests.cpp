/*
 * Checks where layout groups put their children and how sizes travel between nested groups. Tests
 * build small trees of elements, let a frame pass or call Layout::RebuildNow, and then compare
 * world bounds. Item makes a child with given widths, and Row writes the places of a group's
 * active children as one string. InsistentGroup covers a rebuild that starts while another is
 * running.
 */
#include "engine/object/Reflect.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/SizeFitter.h"
#include "tests/engine/ui/UiTest.h"

using namespace Engine;

namespace {

// Lays itself out anew from inside its own pass, as nested content sometimes needs.
class InsistentGroup : public HorizontalLayoutGroup {
public:
    int Passes = 0;

protected:
    void Arrange(Axis axis) override {
        HorizontalLayoutGroup::Arrange(axis);
        // The count goes up before the nested rebuild, so the inner pass sees 2 and doesn't start
        // another; otherwise this would never end. The vertical pass neither counts nor rebuilds.
        if (axis == Axis::Horizontal && ++Passes == 1) Layout::RebuildNow(Rectangle());
    }

    REFLECTED
};

}

REFLECT(InsistentGroup, Engine::HorizontalLayoutGroup)
END

class LayoutTests : public UiTest {
protected:
    // A flexible width of -1 claims no share of spare room; a positive one does.
    Ref<RectTransform> Item(Ref<RectTransform> group, float minimum, float preferred, float flexible = -1) {
        auto item = Element("Item", {}, group);
        auto element = item->Owner().Add<LayoutElement>();
        element->SetMinWidth(minimum);
        element->SetPreferredWidth(preferred);
        element->SetFlexibleWidth(flexible);
        element->SetPreferredHeight(20);
        return item;
    }
    // Where the items of a group stand, as "left+width".
    std::string Row(Ref<RectTransform> group) {
        std::string row;
        for (const auto& child : group->Owner().Children()) {
            const Rect place = child->Get<RectTransform>()->WorldBounds();
            if (child->IsActive()) row += Format("{0}+{1} ", place.X - group->WorldBounds().X, place.Width);
        }
        return row;
    }
};

TEST_F(LayoutTests, ARowSharesItsRoom) {
    struct Case {
        const char* Name;
        float Width;
        Alignment Align;
        float Flexible;
        const char* Row;
    } cases[] = {
        {"room to spare", 300, Alignment::UpperLeft, -1, "10+40 55+80 "},
        {"aligned right", 300, Alignment::UpperRight, -1, "165+40 210+80 "},
        {"one takes the rest", 300, Alignment::UpperLeft, 1, "10+40 55+235 "},
        {"halfway between minimum and preferred", 115, Alignment::UpperLeft, -1, "10+30 45+60 "},
        {"too narrow for anybody", 20, Alignment::UpperLeft, -1, "10+20 35+40 "},
    };
    // Padding and spacing take 25 of the width. At 300 the items want 40 + 80 = 120 of the
    // remaining 275; aligned right they start at 300 - 10 - 125 = 165, and a flexible second item
    // gets 275 - 40 = 235. At 115 there are 90, halfway between the minimum of 60 and 120, so the
    // items get 30 and 60. At 20 they keep their minimum and stick out.
    for (const Case& c : cases) {
        auto row = Element("Row", {0, 0, c.Width, 50});
        auto group = row->Owner().Add<HorizontalLayoutGroup>();
        group->SetPadding({10, 10, 0, 0});
        group->SetSpacing(5);
        group->SetChildAlignment(c.Align);
        Item(row, 20, 40);
        Item(row, 40, 80, c.Flexible);
        Frames(1);
        EXPECT_EQ(Row(row), c.Row) << c.Name;
        row->Owner().Destroy();
    }
}

TEST_F(LayoutTests, OnlyThoseTakeRoomWhoAreThere) {
    auto row = Element("Row", {0, 0, 300, 50});
    row->Owner().Add<HorizontalLayoutGroup>();
    Item(row, 10, 10);
    auto second = Item(row, 20, 20), third = Item(row, 30, 30);
    Frames(1);
    EXPECT_EQ(Row(row), "0+10 10+20 30+30 ");
    second->Owner().SetActive(false);
    Frames(1);
    EXPECT_EQ(Row(row), "0+10 10+30 ");
    third->Owner().SetFirstSibling();
    Frames(1);
    EXPECT_EQ(Row(row), "0+30 30+10 ");

    // A list that is emptied and filled again within one call.
    row->Owner().DestroyChildren();
    auto fresh = Item(row, 7, 7);
    // The three destroyed children are still counted at this point. The rebuild has to pass over
    // them, or the fresh item wouldn't start at 0.
    EXPECT_EQ(row->Owner().ChildCount(), 4);
    Layout::RebuildNow(*row);
    EXPECT_EQ(fresh->WorldBounds().X, 0);
    EXPECT_EQ(fresh->Width(), 7);
}

TEST_F(LayoutTests, GroupsInGroupsSettleInOneFrame) {
    auto column = Element("Column", {0, 0, 200, 0});
    column->Owner().Add<VerticalLayoutGroup>();
    column->Owner().Add<SizeFitter>();
    for (int i = 0; i < 2; ++i) {
        auto row = Element("Row", {}, column);
        row->Owner().Add<HorizontalLayoutGroup>()->SetPadding({0, 0, 4, 4});
        Item(row, 10, 10);
    }
    // A group below an element that is in no group itself.
    auto holder = Element("Holder", {}, column);
    // The holder passes on a height but arranges nothing, so the group inside it can only be
    // placed once the column has given the holder its size.
    holder->Owner().Add<LayoutElement>()->SetPreferredHeight(30);
    auto inner = Element("Inner", {}, holder);
    inner->Fill();
    inner->Owner().Add<HorizontalLayoutGroup>()->SetChildAlignment(Alignment::LowerLeft);
    auto deep = Item(inner, 10, 10);
    Frames(1);
    // A row is 20 high plus 4 + 4 of padding, 28; two rows and the holder make 86. With the holder
    // at 50 below, it is 106, again after a single frame.
    EXPECT_EQ(column->Height(), 2 * 28 + 30);
    EXPECT_EQ(deep->WorldBounds().Y, holder->WorldBounds().Y);
    holder->Get<LayoutElement>()->SetPreferredHeight(50);
    Frames(1);
    EXPECT_EQ(column->Height(), 2 * 28 + 50);
    EXPECT_EQ(deep->WorldBounds().Y, holder->WorldBounds().Y);
}

TEST_F(LayoutTests, AnOverrideMayRebuildFromInsideItsPass) {
    auto row = Element("Row", {0, 0, 300, 50});
    auto group = row->Owner().Add<InsistentGroup>();
    Item(row, 10, 10);
    Item(row, 20, 20);
    // More frames than needed, so that a rebuild left waiting would show up as a third pass.
    Frames(3);
    EXPECT_EQ(group->Passes, 2) << "its own rebuild, and nothing after it";
    EXPECT_EQ(Row(row), "0+10 10+20 ");
}

TEST_F(LayoutTests, GridsFillRowsFirst) {
    struct Case {
        GridConstraint Constraint;
        int Count;
        const char* LastPlace;  // of the fifth of five
        Vector2 Used;
    } cases[] = {
        {GridConstraint::FixedColumnCount, 2, "0 -100", {90, 140}}, {GridConstraint::FixedRowCount, 2, "50 -50", {140, 90}},
        {GridConstraint::Flexible, 1, "0 -50", {140, 90}},  // 200 wide: four fit
    };
    // A cell and its gap take 50. Two columns put the fifth cell in the third row, at 0 and -100,
    // and need 3 * 40 + 2 * 10 = 140 of height. Two rows need three columns, so the fifth is
    // second in the second row. The flexible grid fits 4 * 40 + 3 * 10 = 190 into 200, and the
    // fifth cell begins the second row.
    for (const Case& c : cases) {
        auto grid = Element("Grid", {0, 0, 200, 500});
        auto group = grid->Owner().Add<GridLayoutGroup>();
        group->SetCellSize({40, 40});
        group->SetSpacing({10, 10});
        group->SetConstraint(c.Constraint);
        group->SetConstraintCount(c.Count);
        for (int i = 0; i < 5; ++i) Element("Cell", {}, grid);
        Frames(1);
        const Rect last = grid->Owner().Child(4)->Get<RectTransform>()->WorldBounds();
        // The grid is 500 high and Y runs upward, so taking 500 from the cell's top gives its
        // distance below the grid's upper edge as a negative number.
        EXPECT_EQ(Format("{0} {1}", last.X, last.Top() - 500), c.LastPlace);
        EXPECT_EQ(grid->PreferredSize(Axis::Vertical), c.Used.Y);
        grid->Owner().Destroy();
    }
}
