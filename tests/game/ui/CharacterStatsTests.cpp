#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/Lineage.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/menus/CharacterStatsView.h"
#include "game/ui/menus/XpBar.h"
#include "tests/game/ui/InterfaceTest.h"

using ::Character::CharacterStat;

// The page "Character" of the menu in the world as players get it.
class CharacterStatsTests : public InterfaceTest {
protected:
    CharacterStatsTests() { EnterWorld(); }
    static ::Character::Player& Player() { return *::Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::Services::Instance->UIManager(); }
    static Engine::Ref<CharacterView> Menu() { return Interface()->AccessView<CharacterView>(); }
    static bool HasPopup() { return Menu()->CharacterStatsView()->HasPopupOpen(); }
    void Open() {
        Menu()->OpenCharacterTab();
        Interface()->OpenView<CharacterView>();
        Frames(3);
    }
    static Engine::Ref<Engine::Object> Fact(const std::string& path) {
        return Menu()->CharacterStatsView()->Owner().ChildByName("Panels/Facts/" + path);
    }
    static std::string Text(const std::string& path) { return Fact(path)->Get<Engine::UiText>()->Text(); }
    void TapOn(const std::string& path) { InterfaceTest::TapOn(Fact(path)); }

    static constexpr int Sword = 0, Shield = 60;
};

TEST_F(CharacterStatsTests, ATapExplainsANumberAndAnotherOneClosesIt) {
    Open();
    TapOn("Page/Overview/Armour");
    EXPECT_TRUE(Text("Page/Overview/About/Text").starts_with("Armour\n"));
    TapOn("Page/Overview/Dodge");
    EXPECT_TRUE(Text("Page/Overview/About/Text").starts_with("Dodge\n"));
    EXPECT_TRUE(HasPopup());
    TapOn("Page/Overview/Dodge");
    EXPECT_FALSE(HasPopup());

    TapOn("Lineage");
    EXPECT_NE(Text("About Lineage/Text").find("+8% gold"), std::string::npos);
    EXPECT_FLOAT_EQ(Player().GetCharacterStat(CharacterStat::GoldBonus), 0.08f) << "and it is true";
    Press(Engine::Key::Escape);
    EXPECT_FALSE(HasPopup());
    EXPECT_TRUE(Menu()->IsOpen()) << "the press only closed the explanation";
}

TEST_F(CharacterStatsTests, HandsShowWhatTheyHold) {
    Open();
    EXPECT_EQ(Text("Page/Overview/Left Hand/Kind").find('\n'), std::string::npos) << "a fist has only its kind of damage";
    EXPECT_TRUE(Fact("Page/Overview/Dodge")->IsActive());
    const std::string fist = Text("Page/Overview/Right Hand/Damage");
    Interface()->CloseView<CharacterView>();

    Player().AddItemToInventory(Sword, ItemSlotType::HandHeldRight);
    Player().AddItemToInventory(Shield, ItemSlotType::HandHeldLeft);
    Open();
    EXPECT_NE(Text("Page/Overview/Right Hand/Damage"), fist);
    EXPECT_NE(Text("Page/Overview/Left Hand/Kind").find("Block Chance: "), std::string::npos);
    EXPECT_FALSE(Fact("Page/Overview/Dodge")->IsActive());
    TakeGamepad();
    Press(Engine::PadControl::DPadRight);
    Press(Engine::PadControl::A);
    EXPECT_TRUE(Text("Page/Overview/About/Text").starts_with("Block Chance\n"));
    Press(Engine::PadControl::B);
    EXPECT_FALSE(HasPopup());
}

TEST_F(CharacterStatsTests, ASignTellsWhereARelicHidesTheGear) {
    constexpr int BarrowCrownLook = 310;
    ASSERT_TRUE(Player().AddRelic(BarrowCrownLook, ItemSlotType::Head));
    Open();
    const auto sign = [](const std::string& slot) {
        return Menu()->CharacterStatsView()->Owner().ChildByName("Panels/Worn/" + slot + "/Relic");
    };
    EXPECT_TRUE(sign("Head")->IsActive());
    EXPECT_FALSE(sign("Body")->IsActive());
}

TEST_F(CharacterStatsTests, DetailsFollowTheCharacter) {
    Open();
    TakeGamepad();
    Press(Engine::PadControl::RightTrigger);
    EXPECT_TRUE(Fact("Page/Details")->IsActive());
    const auto row = [](const std::string& name) {
        for (const auto& text : Fact("Page/Details")->FindAllBelow<Engine::UiText>(true))
            if (text->Text() == name) return text->Owner().Parent();
        throw Engine::ArgumentError("no row for " + name);
    };
    const auto value = [&](const std::string& name) { return row(name)->ChildByName("Value")->Get<Engine::UiText>()->Text(); };
    EXPECT_EQ(value("Focus Regeneration"), "8 / 24 FP");
    EXPECT_EQ(value("Critical Chance"), "10.0%");
    EXPECT_EQ(value("Max Health"), "100 HP");
    Player().SetCharacterStat(CharacterStat::CritChance, 0.125f);
    EXPECT_EQ(value("Critical Chance"), "12.5%");
    EXPECT_EQ(value("Gold Gain"), "+8.0%");
}

TEST_F(CharacterStatsTests, EffectsAreListedAndExplained) {
    using namespace ::Battles::StatusEffects;
    Open();
    TapOn("Pages/Effects");
    EXPECT_TRUE(Fact("Page/Effects/None")->IsActive());
    for (const auto stat : {CharacterStat::Armor, CharacterStat::CritChance})
        Player().AddStatusEffect(
            Engine::MakeShared<CharacterStatStatusEffect>(&Player(), &Player(), StatusEffectId::StalwartRevive, StatusEffectType::Positive,
                std::vector<::Character::CharacterStatModification>{{stat, ::Character::ModificationType::Additive, 1}}, 3));
    TakeGamepad();
    TapOn("Pages/Overview");
    TapOn("Pages/Effects");
    Frames(2);
    EXPECT_FALSE(Fact("Page/Effects/None")->IsActive());
    const auto rows = Fact("Page/Effects/List/Window/Content");
    ASSERT_EQ(rows->ChildCount(), 2);
    TakeGamepad();
    Press(Engine::PadControl::DPadUp);
    Frames(15);
    EXPECT_GT(rows->Child(1)->LocalScale().X, 1.04f) << "up begins at the last one";
    Press(Engine::PadControl::A);
    EXPECT_TRUE(HasPopup());
}

TEST_F(CharacterStatsTests, HisOwnSkillsStandBeforeThoseOfHisSets) {
    using ::Skills::SkillID;
    Player().ItemSkills[SkillID::Counter] = 1;
    Player().Skills[SkillID::Vengeance] = 1;
    Open();
    TapOn("Pages/Effects");
    const auto rows = Fact("Page/Effects/List/Window/Content");
    ASSERT_EQ(rows->ChildCount(), 2);
    EXPECT_EQ(rows->Child(0)->FindBelow<Engine::UiText>()->Text(), "Vengeance");
    EXPECT_EQ(rows->Child(1)->FindBelow<Engine::UiText>()->Text(), "Counter");
}

TEST_F(CharacterStatsTests, AClosedPageCountsNoExperience) {
    Open();
    const auto bar = Menu()->CharacterStatsView()->Owner().FindBelow<UI::XpBar>();
    Interface()->CloseView<CharacterView>();
    Player().SetXP(5000);
    Seconds(1);
    EXPECT_EQ(bar->ProxyValue(), 0) << "each level-up would sound twice";
}

TEST_F(CharacterStatsTests, TheFigureStaysWhileTheMenuTurnsItsPages) {
    Open();
    const auto& figure = Interface()->UiPlayerPuppet->Owner();
    EXPECT_TRUE(figure.IsActive());
    Menu()->OpenInventoryTab();
    EXPECT_TRUE(figure.IsActive());
    Menu()->OpenCharacterTab();
    EXPECT_TRUE(figure.IsActive());
    Menu()->OpenSettingsTab();
    EXPECT_FALSE(figure.IsActive());
}
