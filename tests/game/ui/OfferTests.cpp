/*
 * Taps through pages and popups and judges each picture by a list of what is drawn, from the
 * lowest to the topmost. TryAll opens a stop, TapSomethingNew taps one untried thing after
 * another, and ExpectOrder compares the places after each tap. What was tried is remembered by
 * path over the whole walk, which is how it comes to an end. Other tests set up single moments
 * around loot and fights and use the same list. Each test runs once with the screen lying and once
 * upright.
 */
#include "engine/draw/Screen.h"
#include "engine/object/Scene.h"
#include "engine/text/FloatingNumber.h"
#include "engine/text/TextRenderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/Services.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "tests/game/ui/PageTour.h"

#include <optional>
#include <set>

using namespace Engine;

// Somebody curious, who has money: on every page he taps whatever there is to tap, on each of its tabs, and says yes to every question.
// Whatever comes of it, no text lies over another one or over a button that isn't its own, and nothing that answers lies outside the
// screen. With LODESTAR_PAGES=folder a picture is saved there of each moment in which that isn't so.
class OfferTests : public PageTour, public testing::WithParamInterface<DeviceOrientation> {
protected:
    // Drawing is needed only for pictures; without them the places are computed with no display.
    OfferTests() : PageTour(SavesPictures() ? Display::Offscreen : Display::None) {
        Util::LocaleFontFallbacks::Register();
        BeginAt(12);
        for (const auto money : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence})
            Self().AddResource(money, 100000, "");
        for (const char* title : {"Duelist", "Hunter", "Wayfarer", "Coinkeeper", "Listener", "Neighbour", "Delver"})
            ::Backend::FirebaseWrapper::Instance->AddUserTitle(title, false, {}, {});
        Screen::SetAllowedSides({});
        // The size is given as for an upright phone, and the parameter says how it is held.
        Screen::Simulate(Screen::Device{1080, 2400, {}, GetParam()});
        Seconds(1);
    }

    // Out of this world, to where no page is.
    static inline const std::set<std::string_view> LeadsAway{"Title", "Exit", "Enter", "Unstuck"};

    // A part of the interface, with the place that is seen of it.
    struct Seen {
        // Points into the scene, so a list must be used before the next frames can destroy what it
        // names.
        Graphic* What;
        const UiText* Text;  // none for pictures
        // Cut to what its masks leave of it, in the same units as the screen's size.
        Rect Place;
        float Alpha;
        bool Answers;
    };

    static Rect WholeScreen() { return {0, 0, Screen::Size().X, Screen::Size().Y}; }
    static Rect Common(const Rect& a, const Rect& b) {
        // From 0 to 10 and from 6 to 20 have 6 to 10 in common. From 0 to 10 and from 15 to 20
        // would give a width of -5, which becomes 0.
        const float x = std::max(a.X, b.X), y = std::max(a.Y, b.Y);
        return {x, y, std::max(std::min(a.Right(), b.Right()) - x, 0.0f), std::max(std::min(a.Top(), b.Top()) - y, 0.0f)};
    }

    // What only touches can still be read.
    static bool CoversLetters(const Rect& a, const Rect& b) {
        const Rect common = Common(a, b);
        // Measured by the lower of the two: with heights of 40 and 60 the limit is 14, so a strip
        // 12 high only touches and one 16 high covers letters.
        return std::min(common.Width, common.Height) > std::min(a.Height, b.Height) * 0.35f;
    }

    // From the lowest to the topmost.
    static std::vector<Seen> WhatIsSeen() {
        std::vector<Seen> all;
        UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
            const Object& owner = graphic.Owner();
            const auto* const text = dynamic_cast<UiText*>(&graphic);
            Rect place = RectTransform::Of(owner)->WorldBounds();
            if (text) {
                // For a text the letters count, not its frame, which is often larger. Their area
                // is relative to the frame's corner and unscaled: a corner at 100, an offset of 10
                // and a scale of 0.5 give 105.
                const Rect area = text->TextArea();
                const float scale = owner.WorldScale().X;
                place = {place.X + area.X * scale, place.Y + area.Y * scale, area.Width * scale, area.Height * scale};
            }
            // What is scrolled out of its window has no size left and is dropped in the next line.
            place = Common(place, context.Clip);
            if (place.Width == 0 || place.Height == 0 || (text && text->Text().empty())) return;
            // Being a hit target isn't enough: the surroundings must let taps through to it, and
            // something on the object must react.
            const bool answers = context.TakesHits && graphic.IsHitTarget() && Answers(owner);
            all.push_back({&graphic, text, place, context.Alpha * graphic.Alpha(), answers});
        });
        return all;
    }

    void ExpectOrder() {
        const Rect screen = WholeScreen();
        const auto all = WhatIsSeen();
        // A picture more than half opaque hides what lies below it at that point. Texts never do.
        const auto isCoveredAt = [](Vector2 point) {
            return [point](const Seen& seen) { return !seen.Text && seen.Alpha > 0.5f && seen.Place.Contains(point); };
        };
        for (auto seen = all.begin(); seen != all.end(); ++seen) {
            const Object& owner = seen->What->Owner();
            // The middle decides, because that is where he taps; a button may be cut off at its
            // edge.
            if (seen->Answers && !screen.Contains(seen->Place.Center())) Report(owner.Path() + "\nlies outside");
            if (!seen->Text || seen->Alpha < 0.2f) continue;
            // Looks only at what was drawn before, so each pair is judged once, with the upper one
            // as the text.
            for (auto under = all.begin(); under != seen; ++under) {
                if (!CoversLetters(seen->Place, under->Place)) continue;
                // Large areas are grounds for text even if they answer taps. On 1080 x 2400 that
                // means wider than 540 and higher than 600.
                const bool isCover = under->Place.Width > screen.Width / 2 && under->Place.Height > screen.Height / 4;
                const Object& button = under->What->Owner();
                const bool isItsOwn = owner.IsBelow(button) || button.Name() == "Icon";  // a thing's place says how many there are
                const bool isSomebodyElses = under->Answers && !isCover && !isItsOwn;
                // Two cases count: a text below that can be seen, or a small button that isn't the
                // text's own. Anything else may lie under letters.
                if (!(under->Text && under->Alpha > 0.2f) && !isSomebodyElses) continue;
                // Something opaque between the two, such as a popup's ground over a page, hides
                // the lower one, and then nothing is wrong.
                if (std::none_of(under + 1, seen, isCoveredAt(Common(seen->Place, under->Place).Center())))
                    Report("\"" + seen->Text->Text() + "\", " + owner.Path() + "\nlies over " + button.Path());
            }
        }
    }
    void Report(const std::string& what) {
        // The same finding comes back after many taps, so it is told once. The size of the set
        // also numbers the pictures.
        if (!_reports.insert(what).second) return;
        SavePicture("Offer " + std::to_string(GetParam() == DeviceOrientation::Portrait) + " " + std::to_string(_reports.size()));
        ADD_FAILURE() << _way << ":\n" << what;
    }

    void SayYes() {
        for (const auto& popup : {Interface().ConfirmPopup, ::UI::GlobalCanvas::Instance->ConfirmPopup()})
            for (int i = 0; i < 5 && popup->IsShown(); ++i) {
                // One answer can bring up the next question, so each popup gets up to five.
                ExpectOrder();
                popup->FinishInput(true);
                Frames(20);
            }
    }

    // A tab is known by its mark for being selected, whether or not that is showing.
    static bool IsTab(const Object& object) { return static_cast<bool>(object.ChildByName("Selected")); }

    // Tabs come last: on each the rest is tried anew.
    bool TapSomethingNew() {
        std::optional<Seen> next;
        for (const Seen& seen : WhatIsSeen()) {
            const Object& owner = seen.What->Owner();
            if (!seen.Answers || LeadsAway.contains(owner.Name()) || _tried.contains(owner.Path())) continue;
            // Takes the first thing that isn't a tab, or the last tab if there is nothing else: of
            // tab, tab, button, button it ends with the first button. Whatever is covered at its
            // middle is passed over, since the tap would reach something else.
            if (WhoAnswersAt(seen.Place.Center()) == &owner && (!next || IsTab(next->What->Owner()))) next = seen;
        }
        if (!next) return false;
        const Object& button = next->What->Owner();
        if (IsTab(button)) {
            // Noted before the clearing below, so that this tab is kept as tried.
            _tabs.insert(button.Path());
            const std::string page = button.Parent()->Parent()->Path();
            // Everything on the page except its tabs counts as new again, since the same paths can
            // show other things on each tab. The tabs stay tried, or he would go round them
            // forever.
            std::erase_if(_tried, [&](const std::string& path) { return path.starts_with(page) && !_tabs.contains(path); });
        }
        _tried.insert(button.Path());
        _way += " > " + button.Name();
        ++Taps;
        Tap(next->Place.Center());
        Frames(20);
        ExpectOrder();
        SayYes();
        return true;
    }

    // As often as he finds something new there.
    void TryAll(const Stop& stop) {
        // A tap may lead away from the page with things there still untried. So it is opened again
        // until a whole round finds nothing new.
        for (bool isNew = true; isNew;) {
            _way = stop.Name;
            stop.Open();
            Seconds(0.6);
            ExpectOrder();
            SayYes();
            isNew = false;
            while (TapSomethingNew()) isNew = true;
            // Up to three things may lie over each other; each Escape can close one before the
            // pages themselves are closed.
            for (int i = 0; i < 3; ++i) Press(Key::Escape);
            ClosePages();
        }
    }

    void FightUntilHisTurn() {
        ::Util::CustomPrefs::SetBool(::Battles::AutoBattler::SwitchKey, false);
        const auto fight = ::Battles::BattleController::PVEInstance;
        fight->StartFight(::Services::Instance->Player, FindFirst<::Character::Enemy>());
        // His turn means that the fight waits for a decision and that the decision is his, not the
        // enemy's.
        const auto isHisTurn = [&] {
            return fight->BattlePhase() == ::Battles::BattlePhase::Decision && fight->TurnManager()->GetTurnCharacter() == fight->Player;
        };
        // Waits at most 10000 frames, so a fight that never comes to him can't hang the test.
        for (int i = 0; i < 2000 && !isHisTurn(); ++i) Frames(5);
    }

    int Taps = 0;

private:
    std::set<std::string> _tried, _tabs, _reports;
    std::string _way;  // that led to where he is
};

TEST_P(OfferTests, WhateverHeDoesAllCanBeReadAndReached) {
    for (const Stop& popup : Popups()) {
        TryAll(popup);
        // Hidden by hand, so that it doesn't lie over the next one.
        popup.Root->SetActive(false);
        Frames(3);
    }
    for (const Stop& page : Pages()) TryAll(page);
    // Shows that he really got about; a walk without taps would find no disorder either.
    EXPECT_GT(Taps, 300);
}

TEST_P(OfferTests, WhatAFightHasBroughtIsToldBesideItsLoot) {
    const auto popups = Popups();
    // Refers into popups, so that list has to live as long as loot is used.
    const Stop& loot = *std::ranges::find(popups, "Loot Bag Popup", &Stop::Name);
    loot.Open();
    Seconds(1);
    const auto notices = ::Services::Instance->NotificationsManager;
    notices->AddNotification("Pass it on", ::UI::NotificationType::MainQuestStarted);
    Seconds(1);
    SavePicture("Loot and news");
    const auto place = [](const Ref<Object>& object) { return RectTransform::Of(*object)->WorldBounds(); };
    const Rect notice = place(notices->Owner().ChildByName("Quest"));
    EXPECT_FALSE(notice.Overlaps(place(loot.Root->ChildByName("Frame"))));
    // The part inside the screen equals the whole notice only if nothing of it sticks out.
    EXPECT_EQ(Common(notice, WholeScreen()), notice);
    const Graphic* topmost = nullptr;
    // The list runs upwards, so the last hit at this point is the topmost one.
    for (const Seen& seen : WhatIsSeen())
        if (seen.Alpha > 0.2f && seen.Place.Contains(notice.Center())) topmost = seen.What;
    EXPECT_TRUE(topmost && topmost->Owner().IsBelow(notices->Owner())) << (topmost ? topmost->Owner().Path() : "");
    // Whatever opens over the loot is more than what is told meanwhile.
    const auto entries = loot.Root->FindAllBelow<::UI::LootBagPopupEntry>();
    // Opens a card over the loot while the notice is still there, and the order has to hold for
    // all three.
    entries.back()->Inspect();
    Seconds(1);
    ExpectOrder();
}

TEST_P(OfferTests, LootThatWaitedForTheEndOfAFightBeginsWithItsFirstThing) {
    FightUntilHisTurn();
    ::World::LootBags::LootBagContent loot{.Gold = 7};
    const auto sword = ::Services::Instance->ItemRepository()->GetItem(0);
    // Eleven things are more than the window shows at once, so it matters where the list begins.
    for (int i = 0; i < 11; ++i) loot.Loot.push_back(MakeShared<PersistentItem>(sword));
    const auto popup = Interface().LootBagPopup;
    // Asked for in the middle of the fight, the popup has to wait until the fight is over.
    popup->OpenLootBag(::World::LootBags::LootBagManager::Instance->SpawnLootBag(Self().Owner().Position(), loot));
    const auto fight = ::Battles::BattleController::PVEInstance;
    // Set before the turn is skipped, so that this turn ends the fight.
    fight->PlayerFleeing = true;
    fight->SkipTurn();
    for (int i = 0; i < 20 && !popup->Owner().IsActive(); ++i) Seconds(1);
    Frames(5);
    const auto left = [](const Object& object) { return RectTransform::Of(object)->WorldBounds().X; };
    const auto first = popup->Owner().FindBelow<::UI::LootBagPopupEntry>();
    ASSERT_TRUE(first);
    // The first thing may not begin to the left of its window, where it would be scrolled out of
    // sight.
    EXPECT_GE(left(first->Owner()), left(*popup->Owner().ChildByName("Frame/Page/List/Window")));
}

TEST_P(OfferTests, ALostTurnTellsWhatItHasGiven) {
    Self().Skills[::Skills::SkillID::Patience] = 3;
    FightUntilHisTurn();
    const auto fight = ::Battles::BattleController::PVEInstance;
    Self().SetCharacterStat(::Character::CharacterStat::Focus, 0);
    fight->SkipTurn();
    // The numbers move, so they are compared ten times, five frames apart, and not just where they
    // start.
    for (int i = 0; i < 10; ++i) {
        Frames(5);
        std::vector<Rect> words;
        for (const auto& word : FindAll<FloatingNumber>()) words.push_back(word->Get<TextRenderer>()->Bounds());
        // Both are read by index below, so the test has to stop if one is missing.
        ASSERT_EQ(words.size(), 2u);
        EXPECT_FALSE(CoversLetters(words[0], words[1]));
        if (i == 4) SavePicture("Patience");
    }
}

// The names of the two ways to hold the phone become part of the test names, in place of bare
// numbers.
INSTANTIATE_TEST_SUITE_P(Held, OfferTests, testing::Values(DeviceOrientation::LandscapeLeft, DeviceOrientation::Portrait),
    [](const auto& held) { return held.param == DeviceOrientation::Portrait ? "Upright" : "Lying"; });
