// Each first lesson in the real world, followed with what the player holds, on a screen that lies or stands: who does what it points at
// comes through, and has his world back.
#include "engine/dialogue/OptionView.h"
#include "engine/draw/Screen.h"
#include "engine/object/Enum.h"
#include "engine/object/Scene.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/input/ButtonPrompts.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/SkillsViewEntry.h"
#include "game/ui/online/ChatView.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/WorldTest.h"

using Engine::Key, Engine::PadControl;
using UI::Tutorials::TutorialBase, UI::Tutorials::TutorialID;
using enum UI::Tutorials::TutorialID;
using Thing = Engine::Ref<Engine::Object>;

namespace {

// NameOf uses these values as indexes into its list of names, so a new entry needs a name at the
// same position there.
enum class Hands { Pad, Keys, Fingers };

// One set of conditions for a whole run: the device in use, the orientation of the screen and the
// language of the texts.
struct Way {
    Hands Holds;
    bool IsUpright;
    const char* Language;
};

// Pad with an upright screen becomes "PadUpright". The language is left out, so two ways that
// differ in nothing else would share a name, and GoogleTest refuses duplicate names within a
// suite.
std::string NameOf(const Way& way) {
    constexpr const char* Devices[] = {"Pad", "Keys", "Fingers"};
    return std::string(Devices[static_cast<int>(way.Holds)]) + (way.IsUpright ? "Upright" : "Lying");
}

}

class LessonWayTests : public WorldTest, public testing::WithParamInterface<Way> {
protected:
    // The order matters: the old canvas goes first and gets a frame to do so before a fresh one is
    // made from its template. Orientation, fonts, language and the simulated device are then set
    // before EnterWorld, so the interface is built for them. Drawing happens offscreen only when
    // pictures are wanted.
    LessonWayTests() : WorldTest(SavesPictures() ? Engine::Display::Offscreen : Engine::Display::None) {
        UI::GlobalCanvas::Instance->Owner().Destroy();
        Frames(1);
        Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/GlobalCanvas"));
        Util::CustomPrefs::SetBool("Allow Portrait", GetParam().IsUpright);
        Util::LocaleFontFallbacks::Register();
        Engine::Localization::Select(GetParam().Language);
        using enum Engine::DeviceOrientation;
        Engine::Screen::Simulate(Engine::Screen::Device{.Held = GetParam().IsUpright ? Portrait : LandscapeLeft});
        EnterWorld();
        Player()->Owner().SetPosition(Square);
        Seconds(1.5);
        if (GetParam().Holds == Hands::Pad) Press(PadControl::RightStickClick);  // which does nothing outside of fights
    }

    static Engine::Ref<Character::Player> Player() { return Services::Instance->Player; }
    static Engine::Ref<UIManager> Interface() { return UIManager::Current(); }
    static Engine::Ref<CharacterView> Book() { return Interface()->AccessView<CharacterView>(); }
    static Engine::Ref<UI::Crafting::CraftingPanel> Drawer() { return Interface()->HUD->CraftingPanel(); }
    static Thing Hud(std::string_view path) { return Interface()->HUD->Owner().ChildByName(path); }

    // --- what his hands do ---
    void PointAt(const Thing& thing) {
        // ASSERT leaves only this helper when the thing is absent or hidden. The lesson that
        // called it goes on, and its next expectation usually fails too.
        ASSERT_TRUE(thing && thing->IsActiveInHierarchy());
        Tap(Engine::RectTransform::Of(*thing)->WorldBounds().Center());
        Seconds(0.5);
    }
    // The same thing with a key, with a button, or with a finger.
    void Do(Key key, PadControl button, const Thing& thing) {
        // Keys and pads never touch the thing, so a missing one is noticed only with fingers.
        // Either path waits half a second for the interface to follow.
        if (GetParam().Holds == Hands::Fingers) return PointAt(thing);
        if (GetParam().Holds == Hands::Keys) Press(key);
        else Press(button);
        Seconds(0.5);
    }
    // With a pad, the button that the lesson shows.
    void DoAsShown(Key key, const Thing& thing) {
        using enum ControllerSupport::ButtonAction;
        // Maps the action in a prompt to the control that triggers it. The lookup uses at(), which
        // throws for an action without an entry, so a lesson that shows another button needs a
        // line here.
        static const std::map<ControllerSupport::ButtonAction, PadControl> buttons{{Option2, PadControl::Y}, {Select, PadControl::Back},
            {LeftBumper, PadControl::LeftShoulder}, {RightTrigger, PadControl::RightTrigger}};
        // Only prompts below a lesson count, and if several are found the last one wins. Without
        // any, the value stays at zero. Keys and fingers don't read it, because Do takes another
        // branch for them.
        PadControl shown{};
        for (const auto& prompt : Engine::FindAll<ControllerSupport::ControllerButtonPrompt>())
            if (GetParam().Holds == Hands::Pad && prompt->Owner().FindAbove<TutorialBase>()) shown = buttons.at(prompt->Action());
        Do(key, shown, thing);
    }
    // What the lesson points at.
    void Choose(const Thing& thing) { Do(Key::Return, PadControl::A, thing); }
    // Keys press Escape, a pad presses A and a finger taps Confirm. What counts for the lesson is
    // that the question was there before and is gone afterwards.
    void Answer() {
        const auto question = UI::GlobalCanvas::Instance->ConfirmPopup();
        ASSERT_TRUE(question->IsShown());
        Do(Key::Escape, PadControl::A, question->Owner().ChildByName("Frame/Page/Answers/Confirm"));
        ASSERT_FALSE(question->IsShown());
    }
    // Plays a conversation to its end, whatever its length. A round takes about 0.9 seconds, 0.4
    // here and 0.5 in Do, so a talk that never ends is given up after 60 rounds, or some 54
    // seconds.
    void HearOut(const std::string& node) {
        const auto runner = GameDialogueRunner::Current();
        runner->StartDialogue(node);
        for (int i = 0; i < 60 && runner->IsDialogueRunning(); ++i) {
            Seconds(0.4);
            // The first option that can be chosen is taken. With none on offer, a finger taps the
            // line of text to move on, while keys and pads press the same button in both cases.
            Thing answer;
            for (const auto& option : Engine::FindAll<Engine::OptionView>())
                if (option->IsInteractable() && !answer) answer = &option->Owner();
            Do(Key::Return, PadControl::A, answer ? answer : Engine::FindActiveByName("Line"));
        }
        ASSERT_FALSE(runner->IsDialogueRunning());
    }

    // What lies on the open page can be read beside the lesson.
    static void ExpectNothingCovered() {
        // A piece of text or a lesson frame with its place on the screen, and a name for the
        // failure message.
        struct Words {
            Engine::Rect Place;
            std::string Name;
        };
        std::vector<Words> readable, lessons;
        // One walk gathers both lists and relies on meeting the graphics from back to front: a
        // page removes the words met before it, and those that come later stay.
        Engine::UiWalk::Visit([&](Engine::Graphic& graphic, const Engine::UiContext& context) {
            // Less than half visible counts as not there, so things that are fading are left out
            // on both sides.
            if (context.Alpha * graphic.Alpha() < 0.5f) return;
            const Engine::Rect place = Engine::RectTransform::Of(graphic.Owner())->WorldBounds();
            // A lesson that takes hits isn't counted as one here, because it is a page of its own
            // and not words laid beside another page.
            const bool isLesson = !context.TakesHits && graphic.Owner().FindAbove<TutorialBase>();
            if (const auto text = dynamic_cast<const Engine::UiText*>(&graphic); text && !text->Text().empty()) {
                const float scale = text->Owner().WorldScale().X;
                // The layout is brought up to date first, as the text area is read straight
                // afterwards.
                text->LayOutNow();
                const Engine::Rect lines = text->TextArea();
                // The text area is in the text's own units and is scaled before it is added to the
                // place on the screen. At scale 2, with place.X 100, lines.X 3 and a width of 10,
                // the words are seen from 106 to 126. The lines are measured and not the whole
                // frame, so empty room in a frame may be covered.
                const Engine::Rect seen{place.X + lines.X * scale, place.Y + lines.Y * scale, lines.Width * scale, lines.Height * scale};
                // Words scrolled out of their clip can't be read anyway, and a lesson's own text
                // can't cover itself.
                if (!isLesson && context.Clip.Overlaps(seen)) readable.push_back({seen, text->Owner().Path() + " " + text->Text()});
            } else if (isLesson && graphic.Owner().Name() == "Words") lessons.push_back({place, graphic.Owner().Path()});
            // A page takes what lies behind it out of sight.
            else if (context.TakesHits && graphic.IsHitTarget() && dynamic_cast<Engine::Image*>(&graphic))
                std::erase_if(readable, [&](const Words& words) { return place.Contains(words.Place.Center()); });
        });
        // The comparison waits until the walk is over, because a page met late can still take
        // words off the list.
        for (const auto& lesson : lessons)
            for (const auto& words : readable)
                EXPECT_FALSE(lesson.Place.Overlaps(words.Place)) << lesson.Name << "\nlies over " << words.Name;
    }
    // These are on the screen, with words that can be read.
    static void ExpectLesson(std::vector<TutorialID> steps) {
        // The whole list is compared, so an extra lesson or another order fails as well. An empty
        // list means that no lesson may show.
        EXPECT_EQ(TutorialBase::ShowingTutorials, steps);
        EXPECT_FALSE(!steps.empty() && Interface()->InteractButtonKey->IsActive()) << "talks to nobody now";
        ExpectNothingCovered();
        // The picture is named after the way and the first step, so runs with other devices or
        // orientations don't share a name.
        if (!steps.empty()) SavePicture(NameOf(GetParam()) + " " + Engine::EnumName(steps.front()));
        const Engine::Rect screen{0, 0, Engine::Screen::Size().X, Engine::Screen::Size().Y};
        for (const auto& step : Engine::FindAll<TutorialBase>())
            for (const auto& text : step->Owner().FindAllBelow<Engine::UiText>()) {
                // Steps that aren't showing are passed over; their texts may lie anywhere.
                if (!TutorialBase::IsShowingAny({step->TutorialID()})) continue;
                const auto frame = Engine::RectTransform::Of(text->Owner());
                const Engine::Rect place = frame->WorldBounds(), box = frame->LocalRect();
                // Two opposite corners inside the screen are enough to prove that the whole
                // upright rectangle is inside.
                EXPECT_TRUE(screen.Contains({place.X, place.Y}) && screen.Contains({place.Right(), place.Top()})) << text->Text();
                // Text and box are both measured in local units here, so no scale is needed. One
                // unit of excess is allowed. This is where a translation too long for its frame is
                // noticed.
                EXPECT_LE(text->TextArea().Height, box.Height + 1) << text->Text();
                EXPECT_LE(text->TextArea().Width, box.Width + 1) << text->Text();
            }
    }
    // Marks the end of a lesson: no step shows, input is free and the HUD is back. The half second
    // gives closing pages time to finish.
    void ExpectFree() {
        Seconds(0.5);
        ExpectLesson({});
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());
        EXPECT_TRUE(Interface()->HUD->Owner().IsActiveInHierarchy());
    }
    // Fingers can close each page before its lesson is over.
    static bool IsCurious() { return GetParam().Holds == Hands::Fingers; }
    // Starting a quest is enough for part 1. Begin(1002, 1) only starts it, while Begin(1001, 2)
    // also moves it on to part 2.
    static void Begin(int quest, int part) {
        Services::Instance->QuestManager->StartQuest(quest);
        if (part > 1) Services::Instance->QuestManager->ProgressQuest(quest, QuestSystem::QuestSolutionQuality::NotAnEnding, part);
    }

    // --- the lessons ---
    void SomethingForEachHand();
    void TheFirstBrew();
    void TheMapAndThoseWhoAreFarAway();
    void ANewLevelAndItsSkill();
    void TheFirstChestWithoutALock();
    void FollowAll() {
        // The lessons share one world and one player, so what an earlier one leaves behind, such
        // as items or quests, is there for the later ones. Changing the order changes where they
        // start.
        static constexpr std::pair<const char*, void (LessonWayTests::*)()> lessons[] = {
            {"SomethingForEachHand", &LessonWayTests::SomethingForEachHand}, {"TheFirstBrew", &LessonWayTests::TheFirstBrew},
            {"TheMapAndThoseWhoAreFarAway", &LessonWayTests::TheMapAndThoseWhoAreFarAway},
            {"ANewLevelAndItsSkill", &LessonWayTests::ANewLevelAndItsSkill},
            {"TheFirstChestWithoutALock", &LessonWayTests::TheFirstChestWithoutALock}};
        for (const auto& [name, follow] : lessons) {
            // A failure inside a lesson then carries the lesson's name, which the single
            // parameterized test couldn't tell.
            SCOPED_TRACE(name);
            // Two of the lessons end on the Road, so the player is brought back before the next
            // one begins.
            Player()->Owner().SetPosition(Square);
            Seconds(1);
            (this->*follow)();
        }
    }

    // The two places the lessons use: the Square is where they begin, and the Road is where the
    // online and level lessons are expected to appear.
    static constexpr Engine::Vector3 Square{0, -1.2f, 0}, Road{19.5f, 0, 0};
};

void LessonWayTests::SomethingForEachHand() {
    Begin(1001, 2);
    Core::SaveManager::Instance->SetValue("$hasLudwigsPipe", true);
    HearOut("Ludwig");
    ExpectLesson({EquipStep1});
    const auto openBag = [&] { DoAsShown(Key::I, Hud("Top Left/Inventory")); };
    openBag();
    // Closing the bag early doesn't end the lesson; its first step shows again and the bag can be
    // opened a second time.
    if (IsCurious()) {
        PointAt(Book()->Owner().ChildByName("Close"));
        ExpectLesson({EquipStep1});
        openBag();
    }
    // The right hand comes first. The grid is searched anew for the left, and the first cell whose
    // item fits the slot is taken.
    for (const ItemSlotType hand : {ItemSlotType::HandHeldRight, ItemSlotType::HandHeldLeft}) {
        Engine::Ref<UI::InventoryCell> cell;
        for (const auto& each : Book()->Owner().FindAllBelow<UI::InventoryGridItem>())
            if (!cell && each->GetItem() && each->GetItem()->CanBeEquippedInSlot(hand)) cell = each;
        ASSERT_TRUE(cell);
        Choose(&cell->Owner());
        // For keys and pads, choosing the cell already equips the item. A finger only opens the
        // comparison card and has to tap a button there. Which of the three is active depends on
        // the item, so hidden ones are passed over.
        if (GetParam().Holds == Hands::Fingers) {
            const auto card = Interface()->CompareItemPopup->Owner().ChildByName("Cards/Inspected/Card");
            for (const char* button : {"Equip", "EquipRight", "EquipLeft"})
                if (const auto found = card->ChildByName("Buttons/" + std::string(button)); found && found->IsActiveInHierarchy())
                    PointAt(found);
        }
        EXPECT_TRUE(Player()->GetInventoryItemInSlot(hand));
    }
    ExpectLesson({EquipStep4});
    Do(Key::Escape, PadControl::B, Book()->Owner().ChildByName("Close"));
    ExpectFree();
}

void LessonWayTests::TheFirstBrew() {
    Begin(1002, 1);
    HearOut("Agnes");
    ExpectLesson({CraftingStep1});
    const auto useHandle = [&] { Do(Key::R, PadControl::X, Hud("Crafting/Drawer/Handle")); };
    useHandle();
    // Taken once the drawer is open, and kept while it closes and opens again: later steps press
    // the slot and the option of this same entry.
    const auto place = Drawer()->GetSelectedEntry();
    // Expects the drawer to be open at the second step and leaves it at the third, with the list
    // of options showing.
    const auto openList = [&] {
        ExpectLesson({CraftingStep2});
        Choose(place->Owner().ChildByName("Slot"));
        ExpectLesson({CraftingStep3});
    };
    // The drawer is closed once at the second step and once at the third. Both times the world
    // must be free, and opening it again starts from the second step, not from where it was left.
    if (IsCurious()) {
        useHandle();
        ExpectFree();
        useHandle();
        openList();
        useHandle();
        ExpectFree();
        useHandle();
    }
    openList();
    Choose(&place->Owner().FindBelow<UI::Crafting::CraftingOption>()->Owner());
    ExpectLesson({CraftingStep4});
    Answer();  // to be told when it is ready
    // Keys and pads confirm the last words before they close the drawer. A finger goes straight to
    // the handle, which has to end the lesson just as well.
    if (!IsCurious()) {
        Choose(Hud("Crafting/Drawer/Lesson in Waiting/Understood"));
        ExpectLesson({});
    }
    useHandle();
    EXPECT_FALSE(Drawer()->IsOpen());
    ExpectFree();
}

void LessonWayTests::TheMapAndThoseWhoAreFarAway() {
    Begin(1003, 1);
    HearOut("Bertram");
    ExpectLesson({OpenMapTutorialStep1});
    DoAsShown(Key::M, Hud("Top Right/Map"));
    ExpectLesson({});
    Do(Key::Escape, PadControl::B, Engine::FindActiveByName("Map View")->ChildByName("Close"));
    ExpectFree();

    // The online lesson doesn't appear on the Square, where the map lesson ended with nothing
    // showing. It takes the walk to the Road.
    Player()->Owner().SetPosition(Road);
    Seconds(1);
    if (GetParam().IsUpright) return ExpectFree();  // the chat is always there, and needs no word
    ExpectLesson({OnlineStep1});
    const auto chat = Interface()->ChatView;
    // Also used after closing the chat early: opening it again has to lead to the second step,
    // although the world was free in between.
    const auto openChat = [&] {
        DoAsShown(Key::T, Hud("Bottom Right/Chat"));
        ExpectLesson({OnlineStep2});
    };
    openChat();
    if (IsCurious()) {
        PointAt(chat->Owner().ChildByName("Page/Buttons/Close"));
        ExpectFree();
        openChat();
    }
    if (GetParam().Holds != Hands::Keys) {  // which choose no tabs, and may go all the same
        DoAsShown(Key::E, chat->Owner().ChildByName("Page/Tabs/Duels"));
        ExpectLesson({});
    }
    // With keys the second online step is still showing at this point, so this also proves that
    // closing the chat ends it.
    Do(Key::T, PadControl::B, chat->Owner().ChildByName("Page/Buttons/Close"));
    EXPECT_FALSE(chat->IsOpen());
    ExpectFree();
}

void LessonWayTests::ANewLevelAndItsSkill() {
    while (Player()->Level() < 1) Player()->SetXP(Player()->XP() + 10);
    // The level is gained on the Square, and nothing may be said about it there. The lesson waits
    // for the Road.
    Seconds(1);
    ExpectLesson({});
    Player()->Owner().SetPosition(Road);
    // The notice is up when the lesson begins, so ExpectLesson can check that neither covers the
    // other.
    Services::Instance->NotificationsManager->AddNotification("150 XP, 40 Gold", UI::NotificationType::Rewards);
    Seconds(1);
    ExpectLesson({LevelUpStep1});
    Seconds(4);  // until the notice has gone
    const auto cards = Interface()->LevelUpPopup;
    Do(Key::L, PadControl::DPadUp, Hud("Unsorted/Level Up/Button"));
    ExpectLesson({LevelUpStep2});
    // A second notice arrives while the cards lie open. It must neither end the step nor lie under
    // its words.
    Services::Instance->NotificationsManager->AddNotification("60 XP, 10 Gold", UI::NotificationType::Rewards);
    Seconds(1);
    ExpectLesson({LevelUpStep2});
    if (IsCurious()) {  // but nobody leaves without a card
        PointAt(cards->Owner().ChildByName("Frame/Close"));
        ExpectLesson({LevelUpStep2});
    }
    Choose(cards->Owner().ChildByName("Frame/Page/First"));
    Seconds(2);
    // Choosing a card closes the popup and opens the book by itself. ASSERT is used because what
    // follows reads the open book.
    ASSERT_FALSE(cards->Owner().IsActive());
    ASSERT_TRUE(Book()->IsOpen());
    ExpectLesson({LevelUpStep3});
    if (GetParam().Holds == Hands::Fingers) PointAt(Book()->Owner().ChildByName("Pages/Skills/Panels/Trees/Physical Tree/HardHitter"));
    if (GetParam().Holds != Hands::Keys) {                                           // which touch no leaf, and may go all the same
        for (int i = 0; i < 2 && TutorialBase::IsShowingAny({LevelUpStep3}); ++i) {  // a pad begins beside a leaf to learn
            Press(PadControl::DPadRight);
            Seconds(0.8);
        }
        ExpectLesson({LevelUpStep4});
        // Smite must show no lesson and HardHitter must bring it back, so the step follows the
        // inspected skill. The order matters: HardHitter stays inspected and is what the Learn
        // button below acts on.
        for (const auto& [skill, steps] : {std::pair("Smite", std::vector<TutorialID>()), {"HardHitter", {LevelUpStep4}}}) {
            Book()
                ->Owner()
                .ChildByName("Pages/Skills/Panels/Trees/Physical Tree/" + std::string(skill))
                ->Get<UI::SkillsViewEntry>()
                ->InspectSkill();
            Seconds(0.5);
            ExpectLesson(steps);  // nothing is to be learned about what everybody can
        }
        Do(Key::F, PadControl::X, Book()->Owner().ChildByName("Pages/Skills/Panels/Book/Inspector/Learn"));
        ExpectLesson({});
    }
    // One press may close only the inspector, so a second is allowed. The loop stops as soon as
    // the book is closed, to keep a spare Escape from reaching the world.
    for (int i = 0; i < 2 && Book()->IsOpen(); ++i)  // first the skill, then the book
        Do(Key::Escape, PadControl::B, Book()->Owner().ChildByName("Close"));
    ExpectFree();
}

void LessonWayTests::TheFirstChestWithoutALock() {
    Core::SaveManager::Instance->SaveDataDTO->hasStartedPremiumChestTutorial = true;
    Player()->SetPremiumCurrency(1000);
    const auto chest = Interface()->PremiumChestPopup;
    chest->OpenChest(World::PremiumChestType::Unique);  // it has a price: what is said of a gift waits for the next one
    Seconds(0.5);
    ExpectLesson({});
    // Closing without buying has to leave the lesson unused, so that the Rare chest can still
    // begin it.
    chest->Close();
    chest->OpenChest(World::PremiumChestType::Rare);
    Seconds(0.5);
    // Each of the first three steps has its own page and is left by choosing the words on it. The
    // fourth has no such page and ends with the Open button.
    for (const auto& [step, page] : {std::pair(PremiumChestTutorialStep1, "Lesson 1"), {PremiumChestTutorialStep2, "Lesson 2"},
             {PremiumChestTutorialStep3, "Lesson 3"}}) {
        ExpectLesson({step});
        Choose(chest->Owner().ChildByName("Frame/" + std::string(page) + "/Words"));
    }
    ExpectLesson({PremiumChestTutorialStep4});
    Seconds(1);
    Choose(chest->Owner().ChildByName("Frame/Page/Open"));
    EXPECT_FALSE(chest->Owner().IsActive());
    // The chest's contents arrive in the loot bag, which has to be emptied before the world is
    // free again.
    const auto bag = Interface()->LootBagPopup;
    Do(Key::F, PadControl::X, bag->Owner().ChildByName("Frame/Page/Take All"));
    EXPECT_FALSE(bag->Owner().IsActive());
    ExpectFree();
}

TEST_P(LessonWayTests, EachLessonCanBeFollowed) { FollowAll(); }

// Every device is tried lying and upright. Each language appears twice, with two different devices
// and once per orientation: "ja" with keys lying and with a pad upright, for example. Long and
// short texts thus meet both layouts without running all eighteen combinations.
static constexpr Way ways[] = {{Hands::Pad, false, "de"}, {Hands::Keys, false, "ja"}, {Hands::Fingers, false, "en"},
    {Hands::Pad, true, "ja"}, {Hands::Keys, true, "en"}, {Hands::Fingers, true, "de"}};
INSTANTIATE_TEST_SUITE_P(With, LessonWayTests, testing::ValuesIn(ways), [](const auto& way) { return NameOf(way.param); });
