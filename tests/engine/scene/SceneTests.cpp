/*
 * Writes small YAML files, loads them as scenes, templates and assets, and checks the objects that
 * result, the errors reported and the moment at which a load is done. The types in SceneTestTypes
 * are what the files name: conditions, tables of wares, and components whose reflected fields are
 * filled from the text. Stall logs its creation, enabling and destruction in order, so the
 * sequence can be compared across objects and scenes. Expected errors are announced before the
 * call that causes them, and requests are mostly finished by stepping frames.
 */
#include "engine/Engine.h"
#include "engine/object/JobPool.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"
#include "engine/ui/RectTransform.h"
#include "tests/fixture/GameTest.h"

#include <atomic>
#include <fstream>
#include <thread>

using namespace Engine;

namespace SceneTestTypes {

// Abstract, so an entry in a file has to say with type which derived class it means.
class Condition : public SharedObject {
public:
    virtual bool IsMet() const = 0;
};
class LevelCondition : public Condition {
public:
    int Level = 1;
    bool IsMet() const override { return Level > 5; }
};
class NotCondition : public Condition {
public:
    Shared<Condition> Inner;
    bool IsMet() const override { return !Inner->IsMet(); }
};
// Each flavor but None is a bit of its own, so a list in a file is combined: [Sweet, Sour] gives 1
// + 2 = 3.
enum class Flavor { None, Sweet = 1, Sour = 2, Bitter = 4 };
struct Ware {
    std::string Name;
    // Stays in force when an entry gives no price, as with Stone in the first test.
    int Price = 7;
    Flavor Taste = Flavor::None;
};
class WareTable : public AssetObject {
public:
    std::vector<Ware> Wares;
};

class Market : public AssetObject {
public:
    std::vector<Asset<WareTable>> Tables;
};

// One letter a file, in place of pictures.
class Letter : public AssetObject {
public:
    char Value = 0;
};
class Poster : public Component {
public:
    Asset<Letter> Picture;
    Asset<Template> Next;
};

// Takes c, e or d and the object's name from each stall, in the order of the calls.
std::string order;

class Stall : public Component {
public:
    void Open(int wares) { Opened += wares; }
    Ref<Stall> Neighbour;
    Ref<Object> Sign;
    std::vector<Shared<Condition>> Conditions;
    OrderedMap<Flavor, float> Shares;
    DesignerEvent<> WhenOpened;
    Asset<WareTable> Table;
    // Not reflected: the operation Open can change it, but a file that sets it gets an error.
    int Opened = 0;

protected:
    void OnCreated() override { order += "c" + Name(); }
    void OnEnabled() override { order += "e" + Name(); }
    void OnDestroyed() override { order += "d" + Name(); }

    REFLECTED
};

}

// The names listed in these blocks are the keys a file may use, and OPERATION makes a method
// callable from an event. Naming the base lets a field of type Condition take one of the derived
// classes.
REFLECT(SceneTestTypes::Condition, Engine::SharedObject)
END
REFLECT(SceneTestTypes::LevelCondition, SceneTestTypes::Condition)
    FIELD(Level)
END
REFLECT(SceneTestTypes::NotCondition, SceneTestTypes::Condition)
    FIELD(Inner)
END
REFLECT_ENUM(SceneTestTypes::Flavor, None, Sweet, Sour, Bitter)
REFLECT(SceneTestTypes::Ware)
    FIELD(Name)
    FIELD(Price)
    FIELD(Taste)
END
REFLECT(SceneTestTypes::WareTable, Engine::AssetObject)
    FIELD(Wares)
END
REFLECT(SceneTestTypes::Market, Engine::AssetObject)
    FIELD(Tables)
END
REFLECT(SceneTestTypes::Poster, Engine::Component)
    FIELD(Picture)
    FIELD(Next)
END
REFLECT(SceneTestTypes::Stall, Engine::Component)
    FIELD(Neighbour)
    FIELD(Sign)
    FIELD(Conditions)
    FIELD(Shares)
    FIELD(WhenOpened)
    FIELD(Table)
    OPERATION(Open)
END

using namespace SceneTestTypes;

class SceneTests : public GameTest {
protected:
    SceneTests() { order.clear(); }
};

// A scene of one stall, ready to be loaded.
static std::string OneStall(const std::string& name) { return "objects:\n  " + name + ":\n    Stall:\n"; }

TEST_F(SceneTests, ReadsObjectsWithReferencesConditionsAndEvents) {
    // A family is a named set of fields that an entry takes over with like and may then override:
    // dear fruit keeps the taste of fruit but costs 30.
    AddContent("tables/wares.yaml", R"(
type: WareTable
families:
  fruit:
    Price: 3
    Taste: [Sweet, Sour]
  dear fruit:
    like: fruit
    Price: 30
Wares:
  - Name: Stone
  - {Name: "Apple, red", like: fruit}
  - like: dear fruit
    Name: Quince     # from far away
)");
    // Left refers to Right and to Right's child, which stand further down, so references can't be
    // resolved while the text is read from top to bottom.
    OpenScene(R"(
objects:
  Market:
    position: 3 4
    children:
      Left:
        Stall:
          Neighbour: Right
          Sign: Right/Sign
          Conditions:
          - type: LevelCondition
            Level: 9
          - type: NotCondition
            Inner: {type: LevelCondition, Level: 9}
          Shares:
            Sweet: 0.5
            Sour: 0.25
          WhenOpened:
            - {target: Right, call: Stall.Open, argument: 3}
            - {target: Right/Sign, call: SetActive, argument: false}
          Table: tables/wares
      Right:
        SceneTestTypes.Stall:
        children:
          Sign:
            position: 1 1
  Asleep:
    active: false
    Stall:
    Engine.PersistentGuid:
      _guid: 07cd9cec-55c9-423f-952e-b2033a29d68c
)");
    // Both stalls are created before either is enabled, so OnEnabled can count on its neighbours
    // having been created. Asleep is inactive and gets neither call.
    EXPECT_EQ(order, "cLeftcRighteLefteRight");
    const auto left = FindActiveByName("Left")->Get<Stall>();
    const auto right = FindActiveByName("Right")->Get<Stall>();
    EXPECT_EQ(left->Neighbour, right);
    // Market's 3 4 plus Sign's own 1 1; Right lies between them without an offset.
    EXPECT_EQ(left->Sign->Position(), (Vector3{4, 5}));
    ASSERT_EQ(left->Conditions.size(), 2u);
    EXPECT_TRUE(left->Conditions[0]->IsMet());
    EXPECT_FALSE(left->Conditions[1]->IsMet());
    EXPECT_EQ(left->Shares.Get(Flavor::Sour), 0.25f);
    ASSERT_EQ(left->Table->Wares.size(), 3u);
    EXPECT_EQ(left->Table->Wares[0].Price, 7);
    EXPECT_EQ(left->Table->Wares[1].Name, "Apple, red");
    EXPECT_EQ(left->Table->Wares[2].Price, 30);
    EXPECT_EQ(static_cast<int>(left->Table->Wares[2].Taste), 3);
    left->WhenOpened.Invoke();
    EXPECT_EQ(right->Opened, 3);
    EXPECT_FALSE(left->Sign->IsActive());
    // Asleep has never been active and must be found by its GUID all the same.
    EXPECT_EQ(GuidReference(Guid::Parse("07cd9cec-55c9-423f-952e-b2033a29d68c")).Get()->Name(), "Asleep");
}

TEST_F(SceneTests, WhoeverIsSavedMustBeSomebody) {
    // Of two objects with one GUID the later is named as the culprit. Third is inactive and is
    // checked nevertheless.
    ExpectError("Places/Second has the GUID of Places/First");
    ExpectError("Places/Third is saved, but has no GUID");
    OpenScene(R"(
objects:
  Places:
    children:
      First: {PersistentGuid: {_guid: 07cd9cec-55c9-423f-952e-b2033a29d68c}}
      Second: {PersistentGuid: {_guid: 07cd9cec-55c9-423f-952e-b2033a29d68c}}
      Third: {active: false, PersistentGuid: }
)");
}

TEST_F(SceneTests, MistakesNameTheirPlaceAndCostOnlyThemselves) {
    for (const char* text : {":4: there is no component \"Stal\"; did you mean \"Stall\"?",
             ":7: SceneTestTypes.Stall has no field \"Neigbour\"; did you mean \"Neighbour\"?",
             ":10: \"LevelConditon\" is no SceneTestTypes.Condition; did you mean \"LevelCondition\"?",
             ":9: there is no object \"Nobody\" in this file", ":8: \"Bittr\" is no SceneTestTypes.Flavor"})
        ExpectError(text);
    OpenScene(R"(objects:
  A:
    position: 1 2
    Stal:
  B:
    Stall:
      Neigbour: A
      Shares: {Bittr: 1}
      Sign: Nobody
      Conditions: [{type: LevelConditon}, {type: LevelCondition, Level: 7}]
)");
    // The condition that can't be read keeps its place in the list, so the good one stays at index
    // 1.
    EXPECT_EQ(FindActiveByName("B")->Get<Stall>()->Conditions[1]->IsMet(), true);
    ExpectError(":2: the bracket isn't closed");
    OpenScene("objects:\n  A: {position: 1 2\n");
    EXPECT_TRUE(FindActiveByName("B")) << "a scene that can't be read takes nobody's place";
}

TEST_F(SceneTests, WhoAddsToATemplateIsToldWhatMovedInIt) {
    AddContent("templates/House.yaml", R"(
children:
  Floor:
    children:
      Door: {position: 1 2}
)");
    ExpectError("TestScene.yaml:6: the template's \"House\" has no child \"Door\"; it is in \"Floor\"");
    ExpectError("TestScene.yaml:8: the template's \"House\" has no child \"Flor\"; did you mean \"Floor\"?");
    OpenScene(R"(
objects:
  House:
    template: templates/House
    children:
      Door: {children: {Bell: }}
      Guests: {children: {Cat: }}
      Flor: {children: {Mat: }}
)");
}

TEST_F(SceneTests, AllFilesShareTheLooksOfTheStyle) {
    AddContent("ui/style.yaml", R"(
type: ContentStyle
families:
  small: {_sizeDelta: 10 20}
  small, low: {like: small, _pivot: 0 0}
  broken: {_size: 3}
)");
    AddContent("templates/Dot.yaml", R"(
families:
  wide: {_sizeDelta: 90 20}
RectTransform: {like: ["small, low", wide]}
)");
    ExpectError("ui/style.yaml:6: Engine.RectTransform has no field \"_size\"");
    ExpectError("TestScene.yaml:6: there is no family \"smal\"");
    OpenScene(R"(
objects:
  Low:
    RectTransform: {like: "small, low", _sizeDelta: 10 30}
  Lost:
    RectTransform: {like: smal}
  Broken:
    RectTransform: {like: broken}
  Dot: {template: templates/Dot}
)");
    const auto low = FindActiveByName("Low")->Get<RectTransform>();
    EXPECT_EQ(low->Pivot(), Vector2{});
    EXPECT_EQ(low->Size(), (Vector2{10, 30})) << "own fields come last";
    const auto dot = FindActiveByName("Dot")->Get<RectTransform>();
    // The listed families are applied in turn: "small, low" gives the pivot and a size of 10 20,
    // then wide replaces the size with 90 20.
    EXPECT_EQ(dot->Pivot(), Vector2{});
    EXPECT_EQ(dot->Size(), (Vector2{90, 20})) << "a family of its own, and the later one wins";
}

TEST_F(SceneTests, CopiesOfATemplateTurnReferencesToThemselves) {
    AddContent("templates/Stand.yaml", R"(
scale: 2
Stall:
  Sign: Sign
  Conditions: [{type: LevelCondition, Level: 2}]
children:
  Sign:
    position: 1 0
)");
    AddContent("templates/Better.yaml", R"(
template: templates/Stand
Stall:
  Opened: 1
children:
  Sign:
    position: 5 0
  New:
)");
    const auto stand = LoadAsset<Template>("templates/Stand");
    const auto first = Instantiate(stand, {10, 0}), second = Instantiate(stand);
    // Sign is 1 away from a stand that is scaled by 2 and placed at x = 10, so it ends at 10 + 2 *
    // 1 = 12.
    EXPECT_EQ(first->Get<Stall>()->Sign->Position(), (Vector3{12, 0}));
    EXPECT_EQ(first->Get<Stall>()->Sign->Parent(), first);
    // Conditions are shared pointers, so copying just the pointer would change second as well. The
    // new level does reach third, which is copied from this changed object and not from the
    // template.
    SharedCast<LevelCondition>(first->Get<Stall>()->Conditions[0])->Level = 99;
    EXPECT_EQ(SharedCast<LevelCondition>(second->Get<Stall>()->Conditions[0])->Level, 2);
    const auto third = Instantiate(*first);
    EXPECT_EQ(SharedCast<LevelCondition>(third->Get<Stall>()->Conditions[0])->Level, 99);
    EXPECT_EQ(third->Get<Stall>()->Sign->Parent(), third);

    ExpectError("has no field \"Opened\"");
    // Better builds on Stand: Sign exists there and is moved, New doesn't and is added, which
    // makes two children. The scale of 2 carries over.
    const auto better = Instantiate(LoadAsset<Template>("templates/Better"));
    EXPECT_EQ(better->ChildCount(), 2);
    EXPECT_EQ(better->Get<Stall>()->Sign->LocalPosition(), (Vector3{5, 0}));
    EXPECT_EQ(better->LocalScale(), (Vector3{2, 2, 2}));
}

TEST_F(SceneTests, TemplatesMayNameThemselvesButNotContainThemselves) {
    // Next only names a template for later use, so Chain may point at itself. Mirror would need
    // itself as its own child without end; there the inner template is refused, and Inside remains
    // as the one child.
    AddContent("templates/Chain.yaml", "Poster: {Next: templates/Chain}\n");
    const auto link = Instantiate(LoadAsset<Template>("templates/Chain"));
    EXPECT_TRUE(Instantiate(link->Get<Poster>()->Next)->Get<Poster>()->Next);
    AddContent("templates/Mirror.yaml", "children:\n  Inside: {template: templates/Mirror}\n");
    ExpectError("Mirror.yaml:2: the template \"templates/Mirror\" contains itself");
    EXPECT_EQ(Instantiate(LoadAsset<Template>("templates/Mirror"))->ChildCount(), 1);
}

TEST_F(SceneTests, ASingleLoadClosesTheOldScenesBeforeAnyCallbackOfTheNew) {
    OpenScene(OneStall("Old"));
    // A scene is asked for by its name alone, though this one lies in a folder of its own.
    AddContent("scenes/cells/New.yaml", OneStall("New"));
    AddContent("scenes/Beside.yaml", OneStall("Beside"));
    const auto beside = SceneLoader::Load("Beside", SceneMode::Additional);
    EXPECT_FALSE(beside.IsDone());
    Frames(1);
    EXPECT_TRUE(beside.HasSucceeded());
    EXPECT_EQ(Scene::Open().size(), 2u);
    order.clear();
    const auto late = SceneLoader::Load("Beside", SceneMode::Additional, 1);
    const auto load = SceneLoader::Load("New");
    Frames(1);
    EXPECT_TRUE(load.HasSucceeded());
    EXPECT_FALSE(late.HasSucceeded()) << "a single load ends additional ones in flight";
    // The old scenes go in reverse order of opening, and the new stall is created after both are
    // gone.
    EXPECT_EQ(order, "dBesidedOldcNeweNew");
    EXPECT_EQ(Scene::Active().Name(), "New");

    const auto next = SceneLoader::Load("New");
    const auto besideNext = SceneLoader::Load("Beside", SceneMode::Additional, 200);
    Frames(1);
    EXPECT_TRUE(next.HasSucceeded() && besideNext.HasSucceeded()) << "what is asked for after a single load stands beside it";
    ExpectError("there is no scene \"Nowhere\"");
    const auto missing = SceneLoader::Load("Nowhere", SceneMode::Additional);
    Frames(1);
    // A failed load is done, too, so waiting for IsDone alone doesn't tell whether the scene is
    // there.
    EXPECT_TRUE(missing.IsDone() && !missing.HasSucceeded());
}

TEST_F(SceneTests, UnloadsTheSceneThatWasMeant) {
    AddContent("scenes/Room.yaml", "objects:\n  - name: Chair\n  - name: Chair\n    position: 1 0\n");
    // Two loads of one file can't be told apart by the scene's name, so Unload has to go by the
    // handle.
    const auto first = SceneLoader::Load("Room", SceneMode::Additional), second = SceneLoader::Load("Room", SceneMode::Additional);
    Frames(1);
    ASSERT_EQ(second.GetScene()->Roots().size(), 2u);
    const auto closing = SceneLoader::Unload(second);
    EXPECT_FALSE(closing.IsDone());
    const auto third = SceneLoader::Load("Room", SceneMode::Additional);
    // This load is still pending, so there is nothing to close: the request is withdrawn at once
    // and never succeeds.
    EXPECT_TRUE(SceneLoader::Unload(third).IsDone()) << "it was never open";
    Frames(1);
    EXPECT_TRUE(closing.IsDone());
    EXPECT_TRUE(first.GetScene());
    EXPECT_FALSE(second.GetScene());
    EXPECT_FALSE(third.HasSucceeded());
    EXPECT_EQ(AllRoots().size(), 2u);
}

TEST_F(SceneTests, ALargeSceneGrowsOverManyFramesUnseen) {
    std::string text = "objects:\n  World:\n    children:\n";
    for (int i = 0; i < 20'000; ++i) text += "      - position: 1 2\n";
    AddContent("scenes/Large.yaml", text);
    const auto load = SceneLoader::Load("Large", SceneMode::Additional);
    int frames = 0;
    // Until the load is done, nothing of the scene may be found. Needing more than two frames
    // shows that the work is spread out.
    for (; !load.IsDone(); ++frames) {
        EXPECT_FALSE(FindActiveByName("World"));
        Frames(1);
    }
    EXPECT_GT(frames, 2);
    EXPECT_EQ(FindActiveByName("World")->ChildCount(), 20'000);
}

TEST_F(SceneTests, EventsAreCheckedWhenTheFileIsRead) {
    // Nobody invokes the event here: the operation's name and its argument are checked against
    // Open(int) while the file is read.
    ExpectError(":5: the event's target has no operation \"Opne\"; did you mean \"Open\"?");
    ExpectError(":6: \"many\" is no number");
    OpenScene(R"(objects:
  A:
    Stall:
      WhenOpened:
        - {target: A, call: Opne}
        - {target: A, call: Open, argument: many}
)");
}

TEST_F(SceneTests, TheCheckFindsMistakesInAllFiles) {
    // The engine is started anew with the test's own content folder alone, so the check meets just
    // the mistakes planted below.
    StopEngine();
    StartEngine({Display::None, DataFolder.string(), {(DataFolder / "content").string()}});  // without the game's own content
    AddContent("scenes/rooms/Attic.yaml", "objects:\n  A: {Stal: {}}\n");
    AddContent("templates/Box.yaml", "Stall: {Neighbour: Nobody}\n");
    AddContent("tables/wares.yaml", "type: WareTable\nassets:\n  one: {Wares: [{Prise: 1}]}\n  two: {Wares: [{Price: x}]}\n");
    for (const char* text : {"Attic.yaml:2: there is no component \"Stal\"", "Box.yaml:1: there is no object \"Nobody\"",
             "wares.yaml:3: SceneTestTypes.Ware has no field \"Prise\"; did you mean \"Price\"?", "wares.yaml:4: \"x\" is no whole number"})
        ExpectError(text);
    CheckContent();
    EXPECT_TRUE(order.empty()) << "nothing runs";
}

TEST_F(SceneTests, AssetsLoadOnceAndNeverInsideTheCall) {
    AddContent("tables/wares.yaml", "type: WareTable\nassets:\n  small:\n    Wares: [{Name: Pin}]\n  large: {}\n");
    auto handle = RequestAsset<WareTable>("tables/wares/small");
    EXPECT_FALSE(handle.IsDone());
    Frames(1);
    ASSERT_TRUE(handle.HasSucceeded());
    EXPECT_EQ(handle.Result()->Wares[0].Name, "Pin");
    EXPECT_EQ(handle.Result(), LoadAsset<WareTable>("tables/wares/small"));
    const auto copy = handle;
    handle.Release();
    EXPECT_FALSE(copy.IsValid()) << "all copies of a handle are one";
    auto again = RequestAsset<WareTable>("tables/wares/small");
    // The same holds for an asset that was loaded and released a moment ago.
    EXPECT_FALSE(again.IsDone());
    auto missing = RequestAsset<WareTable>("tables/none");
    // Brings the request to its end here, without a frame; a failure is an end as well.
    missing.WaitNow();
    EXPECT_EQ(missing.Error(), "there is no asset \"tables/none\"");
    auto wrong = RequestAsset<Template>("tables/wares/large");
    Frames(1);
    EXPECT_TRUE(again.HasSucceeded());
    EXPECT_EQ(wrong.Error(), "the asset \"tables/wares/large\" is a WareTable, not a Template");
    EXPECT_EQ(AssetStore::Locations("tables/wares/small").at(0).Type, typeid(WareTable));
}

TEST_F(SceneTests, AFolderGivesAllOfOneKindFileByFile) {
    AddContent("stalls/fruit.yaml", "type: WareTable\nassets:\n  Apples: {Wares: [{Name: apple}]}\n  Pears: {Wares: [{Name: pear}]}\n");
    AddContent("stalls/bread.yaml", "type: WareTable\nWares: [{Name: bread}]\n");
    AddContent("stalls/square.yaml", "type: Market\nTables: {in: stalls}\n");
    std::vector<std::string> names;
    for (const auto& table : LoadAsset<Market>("stalls/square")->Tables) names.push_back(table->Key() + " " + table->Wares.at(0).Name);
    // Files come by name, bread before fruit, though fruit was added first. Tables that share a
    // file keep their written order and go by folder and own name, without fruit. The square
    // itself is a Market and is passed over.
    EXPECT_EQ(names, (std::vector<std::string>{"stalls/bread bread", "stalls/Apples apple", "stalls/Pears pear"}));
    EXPECT_EQ(LoadAsset<WareTable>("stalls/Pears")->Wares.at(0).Name, "pear");
}

TEST_F(SceneTests, ASceneTakesATemplateFromEachFolder) {
    for (const char* const file : {"Barn/Stage", "OldWell/Stage", "OldWell/Bucket"})
        AddContent("tales/" + std::string(file) + ".yaml", "tag: " + std::string(file) + "\n");
    OpenScene("objects:\n  Tales:\n    children: {in: tales/*/Stage}\n");
    std::string found;
    for (const auto& tale : Scene::Active().Roots().at(0)->Children()) found += tale->Name() + " " + tale->Tag() + " ";
    // The star stands for a folder, and the folder's name becomes the child's: OldWell turns into
    // "Old Well". Bucket doesn't fit the pattern and stays out.
    EXPECT_EQ(found, "Barn Barn/Stage Old Well OldWell/Stage ");
}

TEST_F(SceneTests, OnlyTheNewestOfSeveralRequestsIsShown) {
    AddContent("tables/a.yaml", "type: WareTable\n");
    AddContent("tables/b.yaml", "type: WareTable\n");
    std::string shown;
    const auto owner = std::make_shared<int>();
    const Callback<void(Asset<WareTable>)> show(owner, [&](const Asset<WareTable>& table) { shown += table ? table->Name() : "none"; });
    NewestAsset<WareTable> picture;
    picture.Request("tables/a", show);
    // Replaces the request for a before a frame has passed, so show is never called with a.
    picture.Request("tables/b", show);
    Frames(1);
    EXPECT_EQ(shown, "b");
    // There is no such asset; show is called all the same, with an empty reference, so the shown
    // picture can be cleared.
    picture.Request("tables/c", show);
    Frames(1);
    EXPECT_EQ(shown, "bnone");
    picture.Request("tables/a", show);
    picture.Release();
    Frames(1);
    EXPECT_EQ(shown, "bnone");
}

TEST_F(SceneTests, ACopyMadeOnceItsTemplateIsLoadedEndsWithItsHandle) {
    AddContent("templates/Hat.yaml", "position: 0 1\n");
    const auto head = Object::Create("Head");
    head->SetPosition({5, 5});
    InstanceRequest hat("templates/Hat", head), late("templates/Hat", head);
    EXPECT_EQ(head->ChildCount(), 0);
    // Released before any frame has passed, so its copy must never appear under the head.
    late.Release();
    Frames(1);
    ASSERT_TRUE(hat.HasSucceeded());
    EXPECT_EQ(head->ChildCount(), 1);
    // The template's position counts from the parent: 5 5 plus 0 1.
    EXPECT_EQ(hat.Result()->Position(), (Vector3{5, 6}));
    hat.Release();
    Frames(1);
    EXPECT_EQ(head->ChildCount(), 0);
}

// Atomic because decoding may happen on several threads: one counts calls on the main thread, the
// other calls elsewhere.
static std::atomic<int> decodedOnMainThread, decoded;
// Filled during static initialization, which runs on the main thread.
static const std::thread::id mainThread = std::this_thread::get_id();

TEST_F(SceneTests, WorkerThreadsDecodeWhatASceneNeeds) {
    // Loading has two steps: the first function reads the file and is the one that workers run,
    // the second makes the asset object from the raw value. The plus sign turns a lambda without
    // captures into a plain function pointer.
    AssetStore::AddFiles<Letter, char>(
        ".letter",
        +[](const std::string& path) {
            ++(std::this_thread::get_id() == mainThread ? decodedOnMainThread : decoded);
            return std::make_shared<char>(static_cast<char>(std::ifstream(path).get()));
        },
        +[](std::shared_ptr<char> value) {
            auto letter = std::make_shared<Letter>();
            letter->Value = *value;
            return letter;
        });
    AddContent("art/a.letter", "A");
    AddContent("art/b.letter", "B");
    AddContent("templates/Sign.yaml", "Poster: {Picture: art/a}\n");
    // Board takes over Sign's poster and adds another component of the same type, told apart by
    // the number in its key.
    AddContent("templates/Board.yaml", "template: templates/Sign\nPoster 2: {Picture: art/b}\n");
    AddContent("scenes/Wall.yaml", "objects:\n  One: {template: templates/Board}\n  Two: {Poster: {Picture: art/a}}\n");
    decoded = decodedOnMainThread = 0;
    JobPool::Start(2);
    const auto load = SceneLoader::Load("Wall");
    // The workers need real time, not frames, hence the short sleep. The limit keeps a load that
    // never ends from hanging the test.
    for (int i = 0; i < 2000 && !load.IsDone(); ++i) {
        Frames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(load.HasSucceeded());
    // Three posters show two files: art/a is named twice but decoded once.
    EXPECT_EQ(decoded, 2);
    EXPECT_EQ(decodedOnMainThread, 0);
    const auto posters = FindAll<Poster>();
    ASSERT_EQ(posters.size(), 3u);
    EXPECT_EQ(posters[1]->Picture->Value, 'B');
    EXPECT_EQ(posters[2]->Picture, posters[0]->Picture);
}
