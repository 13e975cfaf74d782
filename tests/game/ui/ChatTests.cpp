#include "engine/scene/AssetStore.h"
#include "engine/store/Value.h"
#include "engine/text/Localization.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/backend/UserData.h"
#include "game/battles/BattlePhase.h"
#include "game/character/CharacterStat.h"
#include "game/character/Lineage.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/items/EquipmentType.h"
#include "game/items/HandHeldType.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/online/ChatChannel.h"
#include "game/ui/online/ChatMessageEntry.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardData.h"
#include "game/ui/online/LeaderboardEntry.h"
#include "game/ui/online/LeaderboardTab.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/ui/online/PvpPanel.h"
#include "tests/game/ui/InterfaceTest.h"

#include <fstream>
#include <set>

using namespace Engine;
using ::Backend::ChatMessage;
using ::Backend::MessageState;
using ::UI::Chat::ChatView;

// The hub as designers made it, in a running world that is signed in.
class ChatTests : public InterfaceTest {
protected:
    ChatTests() {
        ::Util::CustomPrefs::SetBool("Allow Portrait", true);
        StartWorldWithInterface(R"(
  Chat:
    template: templates/Chat
    children:
      Hub:
        children:
          Titles:
            UI.Chat.TitleManager:
              _conditionalTitles:
                - {_title: Coinkeeper, _condition: {type: CharacterStatCondition, _character: Player, _characterStat: PrimaryCurrency, _comparison: GreaterThanOrEqual, _condition: 1000}}
                - {_title: Wayfarer, _condition: {type: CharacterStatCondition, _character: Player, _characterStat: Experience, _comparison: GreaterThanOrEqual, _condition: 1000}}
  Backend: {FirebaseWrapper: }
  Everywhere: {template: templates/GlobalCanvas}
)",
            "ChatView: Chat/Hub");
        Frames(5);
        Hub = Find<ChatView>();
    }
    void OpenChat() {
        Hub->Open();
        Frames(10);
        ASSERT_TRUE(Hub->UserData());
        ::UI::GlobalCanvas::Instance->ConfirmPopup()->ResetAndHide();  // the rules
    }
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const auto& row : Hub->CurrentChannel()->Messages()) texts.push_back(row->ChatMessage()->message);
        return texts;
    }
    static Shared<ChatMessage> Message(const std::string& id, std::int64_t time, const std::string& sender = "bob") {
        const auto message = MakeShared<ChatMessage>();
        message->id = message->message = id;
        message->uid = message->displayName = sender;
        message->timestamp = time;
        return message;
    }
    Ref<Object> Part(std::string_view path) const { return Hub->Owner().ChildByName("Page/" + std::string(path)); }

    Ref<ChatView> Hub;
};

TEST_F(ChatTests, AMessageShowsAtOnceUntilTheServersCopyTakesItsPlace) {
    OpenChat();
    Find<TextField>("Writing")->SetText("Anybody <b>here</b>?");
    Hub->SendMessageInField();
    EXPECT_EQ(Find<TextField>("Writing")->Text(), "");
    ASSERT_EQ(Texts(), std::vector<std::string>{"Anybody <b>here</b>?"});
    EXPECT_EQ(Hub->CurrentChannel()->Messages()[0]->ChatMessage()->state, MessageState::Pending);
    Frames(10);
    ASSERT_EQ(Texts().size(), 1u);
    EXPECT_EQ(Hub->CurrentChannel()->Messages()[0]->ChatMessage()->state, MessageState::Approved);

    for (const char* nothing : {"  ", "\u3000\u3000"}) Hub->SendChatMessage(nothing);
    EXPECT_EQ(Texts().size(), 1u);
    Cloud::Simulated.Refusal = "Too many words.";
    Hub->SendChatMessage("again");
    Frames(10);
    EXPECT_EQ(Texts().size(), 1u) << "what didn't get through is gone";
    EXPECT_EQ(Find<TextField>("Writing")->Text(), "again") << "he may say it otherwise";
    EXPECT_NE(::UI::GlobalCanvas::Instance->ConfirmPopup()->Text().find("Too many words."), std::string::npos);
}

TEST_F(ChatTests, WhatNobodyHeardComesBackIntoTheField) {
    OpenChat();
    const auto field = Find<TextField>("Writing");
    const auto say = [&](const char* line) {
        field->SetText(line);
        Hub->SendMessageInField();
    };
    Cloud::Simulated.TransientFaults = 1000;
    say("Is this");
    say("a tunnel?");
    Seconds(10);
    EXPECT_EQ(field->Text(), "Is this a tunnel?");
    say("Hello?");
    field->SetText("It is d");
    Seconds(10);
    EXPECT_EQ(field->Text(), "It is d") << "he writes";
    EXPECT_TRUE(Texts().empty());
}

TEST_F(ChatTests, AtADeskWhatCameBackStaysAndHoldsNoKeys) {
    OpenChat();
    const auto field = Find<TextField>("Writing");
    Cloud::Simulated.TransientFaults = 1000;
    const auto sendInVain = [&] {
        field->StartTyping();
        field->SetText("");
        field->Type("Hello?");
        field->Press(TypingKey::Submit);
        Seconds(10);
        ASSERT_EQ(field->Text(), "Hello?");
        ASSERT_TRUE(field->IsTyping());
    };
    sendInVain();
    field->Press(TypingKey::Cancel);
    EXPECT_EQ(field->Text(), "Hello?") << "he only leaves the field";
    sendInVain();
    TakeGamepad();
    EXPECT_FALSE(field->IsTyping()) << "he isn't writing";
}

TEST_F(ChatTests, AChannelKeepsTheNewestHundredInOrderAndNothingFromBlockedPlayers) {
    OpenChat();
    auto& channel = *Hub->CurrentChannel();
    for (int i = 1; i <= 100; ++i) channel.AddMessage(Message(std::to_string(i), 2 * i));
    channel.AddMessage(Message("50", 100));
    EXPECT_EQ(channel.GetMessageCount(), 100);
    EXPECT_EQ(Texts().front(), "1");
    channel.AddMessage(Message("late", 151));
    EXPECT_EQ(channel.GetMessageCount(), 100);
    EXPECT_EQ(Texts().front(), "2");
    EXPECT_EQ(Texts()[74], "late");
    Frames(1);
    const auto& late = channel.Messages()[74]->Owner();
    EXPECT_EQ(late.SiblingIndex(), 74);

    ::Backend::BlockedPlayersManager::BlockPlayer("rude");
    channel.AddMessage(Message("noise", 500, "rude"));
    EXPECT_EQ(Texts().back(), "100");
}

TEST_F(ChatTests, TheWorldMakesRoomForIt) {
    static std::vector<float> shares;
    struct Listener : SharedObject {
        void Hear(float share) { shares.push_back(share); }
    };
    const auto listener = MakeShared<Listener>();
    ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().AddListener(Bind<&Listener::Hear>(listener.Get()));
    const auto shareOn = [&](int width, int height) {
        Screen::Simulate(Screen::Device{width, height, {}, DeviceOrientation::Portrait});
        Frames(1);
        Hub->UpdateOrientation();
        return shares.back();
    };
    OpenChat();
    EXPECT_NEAR(shareOn(1080, 1920), 1 - 1080 / (1.3333334f * 1920), 1e-5f);
    EXPECT_FALSE(Part("Buttons/Close")->IsActiveInHierarchy()) << "upright it is always there";
    EXPECT_NEAR(shareOn(1200, 1600), 0.5f, 1e-5f);
    Screen::Simulate(Screen::Device{1080, 2400, {0, 0, 0, 120}, DeviceOrientation::Portrait});
    Frames(1);
    Hub->UpdateOrientation();
    EXPECT_NEAR(RectTransform::Of(*Hub->Owner().ChildByName("Page"))->WorldBounds().Top(), 2280, 1);
    EXPECT_LT(shareOn(1000, 1000), 0.5f);
    Hub->ToggleFullscreen();
    EXPECT_EQ(shares.back(), 0);
    Hub->ToggleFullscreen();
    Hub->Close();
    EXPECT_EQ(shares.back(), 0);
    EXPECT_FALSE(Hub->Owner().IsActive());
    ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().RemoveListener(Bind<&Listener::Hear>(listener.Get()));
}

TEST_F(ChatTests, ANameCanBeChangedOnce) {
    OpenChat();
    const auto choose = [&](const char* name) {
        Hub->EditNameButtonPressed();
        ::UI::GlobalCanvas::Instance->InputPopup()->FinishInput(true, name);
        Frames(10);
    };
    const std::string before = Hub->UserData()->displayName;
    choose("Al");
    EXPECT_EQ(Hub->UserData()->displayName, before);
    EXPECT_TRUE(Part("Chat/Rename")->IsActiveInHierarchy());
    choose("Alma");
    EXPECT_EQ(Hub->UserData()->displayName, "Alma");
    EXPECT_EQ(Part("Chat/Name")->Get<UiText>()->Text(), "<noparse>Alma</noparse>");
    EXPECT_FALSE(Part("Chat/Rename")->IsActiveInHierarchy());
}

TEST_F(ChatTests, SpeakersOfALanguageHaveTheirOwnChannel) {
    OpenChat();
    const auto list = Find<Dropdown>("Channels");
    EXPECT_EQ(list->Options().size(), 1u);
    Localization::Select("de");
    ASSERT_EQ(list->Options().size(), 2u);
    list->SetValue(1);
    Frames(10);
    EXPECT_EQ(Hub->CurrentChannel()->Channel(), "german");
    Hub->SendChatMessage("Guten Abend");
    Frames(10);
    EXPECT_EQ(Texts().size(), 1u);
    Cloud::Simulated.Refusal = "You write too fast.";
    Hub->SendChatMessage("Guten Abend");
    Frames(10);
    EXPECT_NE(::UI::GlobalCanvas::Instance->ConfirmPopup()->Text().find("Du schreibst zu schnell."), std::string::npos);
    Cloud::Simulated.Refusal = "";

    Localization::Select("en");
    Frames(10);
    EXPECT_EQ(Hub->CurrentChannel()->Channel(), "global");
    EXPECT_EQ(list->Options().size(), 1u);
    EXPECT_EQ(list->Value(), 0);
    EXPECT_TRUE(Texts().empty());
}

TEST_F(ChatTests, TheTownLetsPlayersWriteInAllItsChannelsAndInNoOthers) {
    OpenChat();
    std::set<std::string> channels, known;
    for (const Locale& language : Localization::Locales()) {
        Localization::Select(language.Code);
        for (const auto& channel : Hub->Owner().FindAllBelow<::UI::Chat::ChatChannel>(true)) channels.insert(channel->Channel());
    }
    channels.erase("");  // that of his own language, for whoever speaks English
    std::ifstream file(AssetStore::FindFile("backend/chat.json"));
    const auto chat = Value::FromJson(std::string(std::istreambuf_iterator<char>(file), {}));
    for (const Value& channel : *chat.Find("channels")->AsList()) known.insert(*channel.Text());
    EXPECT_EQ(known, channels);
}

TEST_F(ChatTests, WithoutAServerItSaysSoAndTriesAgainWhenAsked) {
    Cloud::Simulated.Refusal = "closed";
    Hub->Open();
    Frames(10);
    EXPECT_TRUE(Part("Chat/Trouble")->IsActiveInHierarchy());
    EXPECT_FALSE(Part("Chat/Conversation")->IsActiveInHierarchy());
    Cloud::Simulated.Refusal.clear();
    Hub->OnRetryButtonClicked();
    Frames(10);
    EXPECT_FALSE(Part("Chat/Trouble")->IsActiveInHierarchy());
    EXPECT_TRUE(Part("Chat/Conversation")->IsActiveInHierarchy());
}

TEST_F(ChatTests, WhoeverComesBackToTheDuelsAsksAgain) {
    const auto said = [page = Find<::UI::PvpPanel>()] { return page->Owner().ChildByName("Loading")->Get<UiText>()->Text(); };
    Cloud::Simulated.Refusal = "closed";
    Hub->OpenTab(1);
    Frames(10);
    EXPECT_EQ(said(), "Nobody answers. Is your device online?");
    Cloud::Simulated.Refusal.clear();
    Hub->Close();
    Seconds(1);
    Hub->Open();
    Frames(10);
    EXPECT_TRUE(Hub->UserData());
    EXPECT_EQ(said(), "The arena is closed for now. Come back a little later.");
}

TEST_F(ChatTests, ALateFailureLeavesTheConversationAsItIs) {
    OpenChat();
    Localization::Select("de");
    const auto list = Find<Dropdown>("Channels");
    list->SetValue(1);
    Frames(10);
    Cloud::Simulated.TransientFaults = 1;  // so this question is asked again later
    list->SetValue(0);
    Frames(3);
    list->SetValue(1);
    list->SetValue(0);
    Frames(10);
    ASSERT_TRUE(Part("Chat/Conversation")->IsActiveInHierarchy());
    Cloud::Simulated.Refusal = "closed";
    Seconds(2);
    Cloud::Simulated.Refusal.clear();
    EXPECT_TRUE(Part("Chat/Conversation")->IsActiveInHierarchy());
    Hub->SendChatMessage("Anybody?");
    Frames(10);
    ASSERT_EQ(Texts().size(), 1u);
    EXPECT_EQ(Hub->CurrentChannel()->Messages()[0]->ChatMessage()->state, MessageState::Approved) << "the channel is still heard";
}

TEST_F(ChatTests, AGamepadReachesAllOfIt) {
    TakeGamepad();
    OpenChat();
    const auto go = [&](PadControl direction) {
        Press(direction);
        Seconds(0.3);
    };
    go(PadControl::DPadDown);
    go(PadControl::DPadDown);
    Press(PadControl::A);
    EXPECT_TRUE(Find<TextField>("Writing")->IsTyping());
    Press(PadControl::B);
    EXPECT_FALSE(Find<TextField>("Writing")->IsTyping());
    EXPECT_TRUE(Hub->IsOpen());
    Find<TextField>("Writing")->SetText("Hello");
    Hold(PadControl::DPadDown);  // a thumb lies aslant
    go(PadControl::DPadRight);
    Hold(PadControl::DPadDown, 0);
    Press(PadControl::A);
    EXPECT_EQ(Texts(), std::vector<std::string>{"Hello"});
    Press(PadControl::B);
    EXPECT_FALSE(Hub->IsOpen());
}

TEST_F(ChatTests, EscapeEndsWritingAndThenTheChat) {
    OpenChat();
    Find<TextField>("Writing")->StartTyping();
    Frames(1);
    Press(Key::Escape);
    EXPECT_FALSE(Find<TextField>("Writing")->IsTyping());
    EXPECT_TRUE(Hub->IsOpen());
    Press(Key::Escape);
    EXPECT_FALSE(Hub->IsOpen());
    EXPECT_FALSE(Find<CharacterView>()->IsOpen()) << "one press does one thing";
}

TEST_F(ChatTests, KeysAreTheWorldsBesideItAndEscapeClosesOneThing) {
    OpenChat();
    const auto list = Find<Dropdown>("Channels");
    list->Show();
    Press(Key::Escape);
    EXPECT_FALSE(list->IsShown());
    EXPECT_TRUE(Hub->IsOpen());
    const auto bag = Find<CharacterView>();
    const auto field = Find<TextField>("Writing");
    field->StartTyping();
    Press(Key::I);
    EXPECT_FALSE(bag->IsOpen()) << "he writes";
    field->StopTyping();
    Frames(1);
    Press(Key::I);
    EXPECT_TRUE(bag->IsOpen());
    Press(Key::Escape);
    EXPECT_FALSE(bag->IsOpen());
    EXPECT_TRUE(Hub->IsOpen());
}

TEST_F(ChatTests, PadAndKeysFollowEachOtherBesideIt) {
    TakeGamepad();
    OpenChat();
    const auto field = Find<TextField>("Writing");
    field->StartTyping();
    field->Type("Anybody here?");
    field->Press(TypingKey::Submit);
    EXPECT_TRUE(field->IsTyping()) << "the next line's letters aren't the world's";
    Press(Key::Escape);
    Frames(1);
    EXPECT_TRUE(Hub->IsOpen());
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 0) << "keys walk beside it";
    field->StartTyping();
    TakeGamepad();
    EXPECT_FALSE(field->IsTyping());
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 1) << "the stick is the chat's again";
    field->SetText("With the arrow");
    Hub->SendMessageInField();
    EXPECT_FALSE(field->IsTyping()) << "he has no keys in his hands";
    Press(Key::W);
    Hub->ToggleFullscreen();
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 1) << "nobody walks behind it";
    Hub->Close();
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 0);
    Hub->Open();
    Hub->ToggleFullscreen();
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 0);
    TakeGamepad();
    EXPECT_EQ(::Util::InputBlocking::BlockingUiCount(), 1) << "however he opened it";
}

TEST_F(ChatTests, AtADeskHeWritesLineAfterLineAndTheWorldHearsNone) {
    OpenChat();
    const auto field = Find<TextField>("Writing");
    field->StartTyping();
    for (const char* line : {"Anybody here?", "thanks milena"}) {
        field->Type(line);
        field->Press(TypingKey::Submit);
        EXPECT_TRUE(field->IsTyping()) << "after " << line;
    }
    EXPECT_EQ(Texts(), (std::vector<std::string>{"Anybody here?", "thanks milena"}));
    field->Type("and you?");
    Tap(Part("Chat/Conversation/Send")->Get<RectTransform>()->WorldBounds().Center());
    EXPECT_TRUE(field->IsTyping()) << "after a click on the arrow";
    field->Press(TypingKey::Submit);
    EXPECT_FALSE(field->IsTyping()) << "nothing more to say";

    const auto fightBegins = [] {
        ::Core::Signals::Signals::Get<::Core::Signals::OnBattlePhaseChanged>().Dispatch({}, ::Battles::BattlePhase::Setup);
    };
    field->StartTyping();
    field->Type("Wait, a wolf");
    fightBegins();
    EXPECT_TRUE(field->IsTyping()) << "he is in the middle of a line";
    field->Press(TypingKey::Submit);
    fightBegins();
    EXPECT_FALSE(field->IsTyping()) << "the keys are the fight's";
}

// There it is always open: it must not keep the world's keys for itself.
TEST_F(ChatTests, UprightItTakesKeysAndPadOnlyWhenAsked) {
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
    SettleWorld();
    Hub->UpdateOrientation();
    Frames(10);
    const auto question = ::UI::GlobalCanvas::Instance->ConfirmPopup();
    EXPECT_FALSE(question->IsShown()) << "its rules wait until he writes";
    Find<TextField>("Writing")->StartTyping();
    Frames(2);
    EXPECT_TRUE(question->IsShown()) << "and don't answer what he wrote";
    Find<TextField>("Writing")->StopTyping();
    question->ResetAndHide();
    Frames(2);
    const auto menu = Find<CharacterView>();
    const auto opensMenu = [&](auto control) {
        Press(control);
        Frames(2);
        const bool isOpen = menu->IsOpen();
        if (isOpen) menu->CloseViaViewManager();
        Frames(2);
        return isOpen;
    };
    ASSERT_TRUE(Hub->IsOpen());
    EXPECT_TRUE(opensMenu(Key::I));
    Find<TextField>("Writing")->StartTyping();
    EXPECT_FALSE(opensMenu(Key::I)) << "he writes";
    Find<TextField>("Writing")->StopTyping();
    EXPECT_TRUE(opensMenu(PadControl::Y));
    Press(PadControl::LeftShoulder);
    Frames(10);
    ::UI::GlobalCanvas::Instance->ConfirmPopup()->ResetAndHide();  // the rules
    Frames(2);
    EXPECT_FALSE(opensMenu(PadControl::Y)) << "the pad is the chat's now";
    EXPECT_TRUE(::Util::InputBlocking::ShouldBlockInput());
    Press(PadControl::B);
    EXPECT_TRUE(Hub->IsOpen());
    EXPECT_FALSE(::Util::InputBlocking::ShouldBlockInput());
    EXPECT_TRUE(opensMenu(PadControl::Y));
}

TEST_F(ChatTests, ThePhoneIsTurnedAndBackAndTheWorldStillHearsHim) {
    const auto turnAndBack = [this] {
        for (const auto& [width, height] : {std::pair(1080, 2400), std::pair(2400, 1080)}) {
            Screen::Simulate(Screen::Device{width, height, {}, DeviceOrientation::Portrait});
            SettleWorld();
            Hub->UpdateOrientation();
            Frames(10);
        }
    };
    turnAndBack();
    EXPECT_TRUE(Hub->IsOpen());
    EXPECT_FALSE(::UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown()) << "nobody asked for its rules";
    Press(Key::I);
    Frames(2);
    EXPECT_TRUE(Find<CharacterView>()->IsOpen());
    Hub->Toggle();
    EXPECT_FALSE(Hub->IsOpen()) << "he sees it, so the button puts it away";
    Find<CharacterView>()->CloseViaViewManager();
    const auto goBack = [&](auto control) {
        turnAndBack();
        ASSERT_TRUE(Hub->IsOpen());
        Press(control);
        EXPECT_FALSE(Hub->IsOpen());
        EXPECT_FALSE(Find<CharacterView>()->IsOpen()) << "one press does one thing";
    };
    goBack(Key::Escape);
    goBack(PadControl::B);
}

TEST_F(ChatTests, ATapOnTheOwnNameShowsWhatOthersSee) {
    OpenChat();
    Tap(Part("Chat/Name")->Get<RectTransform>()->WorldBounds().Center());
    Frames(10);
    const auto page = Find<::UI::InspectOnlineCharacter>();
    ASSERT_TRUE(page->Owner().IsActiveInHierarchy());
    EXPECT_NE(page->Owner().ChildByName("Frame/Title")->Get<UiText>()->Text().find(Hub->UserData()->displayName), std::string::npos);
    EXPECT_FALSE(page->Owner().ChildByName("Frame/Page/Actions/Block")->IsActive());
    page->CloseButtonPressed();
    EXPECT_FALSE(page->Owner().IsActive());
}

TEST_F(ChatTests, DuelsMayBeSwitchedOnWhileHePlays) {
    const auto panel = Find<::UI::PvpPanel>();
    Hub->OpenTab(1);
    Frames(10);
    EXPECT_FALSE(panel->Owner().ChildByName("Content")->IsActive());
    EXPECT_EQ(panel->Owner().ChildByName("Loading")->Get<UiText>()->Text(), "The arena is closed for now. Come back a little later.");
    Localization::Select("de");
    EXPECT_EQ(panel->Owner().ChildByName("Loading")->Get<UiText>()->Text().substr(0, 9), "Die Arena");
    Localization::Select("en");
    Object::Create("Settings")->Add<::Backend::RemoteConfigManager>();
    Seconds(1);
    EXPECT_TRUE(Services::Instance->QuestManager->StartQuest(2024));
    Frames(2);
    EXPECT_TRUE(panel->Owner().ChildByName("Content/Arena/Duel/Find")->IsActiveInHierarchy());
    EXPECT_EQ(panel->Owner().ChildByName("Content/Standing/Rank")->Get<UiText>()->Text(), "Rank 20");
}

TEST_F(ChatTests, OthersSeeWhatTheCharacterWears) {
    const auto repository = Services::Instance->ItemRepository();
    ::Backend::OnlineCharacterDTO sent;
    sent.Name = "Mira";
    sent.Lineage = ::Character::Lineage::Ranjeni;
    sent.Skills = NewSaveMap<::Skills::SkillID, int>();
    (*sent.Skills)[::Skills::SkillID::Smite] = 2;
    sent.Equipment = NewSaveList<Shared<PersistentItem>>();
    int swords = 0, armours = 0;
    for (const auto& item : repository->Items()) {
        const bool isSword = item->GetHandHeldType() == HandHeldType::Sword && swords++ == 0,
                   isArmour = item->GetEquipmentType() == EquipmentType::ChestArmor && armours++ == 0;
        if (!isSword && !isArmour) continue;
        sent.Equipment->push_back(MakeShared<PersistentItem>(item));
        sent.Equipment->back()->equippedInSlot = isSword ? ItemSlotType::HandHeldRight : ItemSlotType::Body;
    }
    ASSERT_EQ(sent.Equipment->size(), 2u);
    const std::string json = sent.ToJson();
    EXPECT_NE(json.find(R"("Skills":{"Smite":2})"), std::string::npos);

    auto seen = ::Backend::OnlineCharacterDTO::FromJson(json);
    seen.SetupRuntimeData();  // a second time changes nothing
    EXPECT_EQ(seen.Name, "Mira");
    ASSERT_TRUE(seen.Relics && seen.Relics->empty());
    EXPECT_EQ(seen.CharacterAppearanceData._equipmentItemVisuals->size(), 1u);
    EXPECT_TRUE(seen.CharacterAppearanceData._rightHandHeldItemVisuals);
    EXPECT_FALSE(seen.CharacterAppearanceData._leftHandHeldItemVisuals);
    EXPECT_THROW(::Backend::OnlineCharacterDTO::FromJson("not a character"), FormatError);
}

TEST(Boards, EqualRecordsShareAPlaceAndThePlayerIsNeverMissing) {
    const auto player = [](const char* uid, int record) {
        const auto user = MakeShared<::Backend::UserData>();
        user->uid = uid;
        user->reincarnateEnemyRecord = record;
        return user;
    };
    const auto places = [&](const char* uid) {
        std::vector<::UI::LeaderboardData> rows;
        for (const int record : {40, 40, 35, 35, 20}) rows.push_back({0, player(("p" + std::to_string(rows.size())).c_str(), record)});
        ::UI::LeaderboardTab::NumberRecords(::UI::LeaderboardType::ReincarnateEnemy, rows, player(uid, 0));
        std::string numbers;
        for (const auto& row : rows) numbers += std::to_string(row.Number) + " ";
        return numbers;
    };
    EXPECT_EQ(places("p3"), "1 1 2 2 3 ");
    EXPECT_EQ(places("me"), "1 1 2 2 3 -1 ");
}

TEST_F(ChatTests, ABoardIsFetchedOnceEachTimeTheWindowOpens) {
    static int questions = 0;
    questions = 0;
    Cloud::Simulated.Answer = [](const std::string&, const Value&) {
        ++questions;
        return Value::FromJson(R"({"leaderboard":[{"uid":"a","displayName":"<b>Ada</b>","wins":3}],"currentUser":{"uid":"me"}})");
    };
    const auto boards = Services::Instance->UIManager()->Leaderboard;
    const auto open = [&] {
        boards->OpenTab(::UI::LeaderboardType::SoloPvpSeasonal);
        Frames(3);
        boards->SwitchTab(1);
        Frames(3);
        boards->SwitchTab(-1);
        boards->SwitchTab(-1);
        Frames(3);
    };
    open();
    EXPECT_EQ(questions, 2);
    const auto rows = boards->Owner().FindAllBelow<::UI::LeaderboardEntry>(false);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0]->Owner().ChildByName("Name")->Get<UiText>()->Text(), R"(<link="a"><noparse><b>Ada</b></noparse></link>)");
    boards->Close();
    open();
    EXPECT_EQ(questions, 4);
    Press(PadControl::LeftShoulder);
    EXPECT_FALSE(Hub->IsOpen()) << "that turns the board's pages";
}

TEST_F(ChatTests, TitlesAreEarnedAndTheFirstOneIsShownAtOnce) {
    OpenChat();
    const auto titles = [&] {
        Frames(10);
        std::string all = Hub->UserData()->activeTitle + ":";
        for (const auto& title : Hub->UserData()->titles) all += " " + title;
        return all;
    };
    EXPECT_EQ(titles(), ":");
    const auto player = Services::Instance->Player;
    player->SetCharacterStat(::Character::CharacterStat::PrimaryCurrency, 1000);
    EXPECT_EQ(titles(), "Coinkeeper: Coinkeeper");
    player->SetCharacterStat(::Character::CharacterStat::Experience, 2000);
    EXPECT_EQ(titles(), "Coinkeeper: Coinkeeper Wayfarer");
    // Kept in English, read in the player's language.
    Localization::Select("de");
    Tap(Part("Chat/Name")->Get<RectTransform>()->WorldBounds().Center());
    Frames(10);
    const auto page = Find<::UI::InspectOnlineCharacter>();
    const auto titleList = page->Owner().ChildByName("Frame/Page/Facts/Titles")->Get<::UI::SimpleDropdown>();
    EXPECT_EQ(titleList->Owner().ChildByName("Selected")->Get<UiText>()->Text(), "Titel: Mit vollem Beutel");
    // Going back leaves the open list first, and then the page.
    titleList->Open();
    Press(Key::Escape);
    EXPECT_FALSE(titleList->IsOpen());
    EXPECT_TRUE(page->Owner().IsActive());
    Press(Key::Escape);
    EXPECT_FALSE(page->Owner().IsActive());
    Localization::Select("en");
}
