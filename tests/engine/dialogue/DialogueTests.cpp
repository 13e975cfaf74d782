/*
 * Runs dialogue scripts against a view and a storage that write down what they are told, and
 * compares that record with the expected text. Runner, view, storage and commands all write into
 * one string through Hear, so their order is checked too; Take returns the string and empties it.
 * A test opens a script, starts a node and then plays the player by calling the callbacks that the
 * view has kept, whose effects show in the next frame. Other tests compute formulas or load
 * scripts directly.
 */
#include "engine/dialogue/DialogueRunner.h"

#include "engine/device/CrashReports.h"
#include "engine/dialogue/DialogueActions.h"
#include "engine/dialogue/DialogueScripts.h"
#include "engine/dialogue/DialogueView.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/text/Localization.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

std::string heard;
void Hear(const std::string& what) { heard += (heard.empty() ? "" : " | ") + what; }
std::string Take() { return std::exchange(heard, {}); }

// Read and changed by the scripts' functions and commands; the fixture sets it back to 0 for each
// test.
int gold = 0;
int GetGold() { return gold; }
float Half(float number) { return number / 2; }
std::string Shout(std::string text) { return text + "!"; }
void AddGold(int amount) { gold += amount; }
void Give(std::string first, int count, bool isGift) {
    Hear(first + " " + ToText(static_cast<std::int64_t>(count)) + (isGift ? " gift" : ""));
}
// Takes however many words a command has, none included, in which case nothing is heard.
void Abandon(std::vector<std::string> names) {
    for (const std::string& name : names) Hear("<" + name + ">");
}
// Objects are found by the name in the script. An optional one that is left out or not found
// arrives empty, while a missing required one makes the command fail.
void Point(Ref<Object> at, std::optional<Ref<Object>> from) { Hear(at->Name() + (from ? " from " + (*from)->Name() : "")); }
void Break() { throw ArgumentError("it broke"); }
// A command that returns a Routine holds the talk until the routine has ended.
Routine Wait(int frames) {
    Hear("wait");
    co_await Frames(frames);
    Hear("waited");
}

void Register(DialogueActions& actions) {
    actions.AddFunction("get_gold", &GetGold);
    actions.AddFunction("half", &Half);
    actions.AddFunction("shout", &Shout);
    actions.AddCommand("add_gold", &AddGold);
    // The values in braces stand in for the last parameters when a script leaves them out: count
    // is 1 and isGift false, so give takes one to three values.
    actions.AddCommand("give", &Give, {1, false});
    actions.AddCommand("abandon", &Abandon);
    actions.AddCommand("point", &Point, {""});
    actions.AddCommand("break", &Break);
    actions.AddCommand("wait", &Wait);
}

}

class TestStorage : public Component, public DialogueStorage {
public:
    // An unknown name gives an empty value, which formulas read as 0, false or an empty text.
    DialogueValue FindValue(const std::string& name) const override {
        const auto found = Values.find(name);
        return found != Values.end() ? found->second : DialogueValue();
    }
    void SetValue(const std::string& name, const std::string& value) override { Write(name, value); }
    void SetValue(const std::string& name, float value) override { Write(name, value); }
    void SetValue(const std::string& name, bool value) override { Write(name, value); }

    std::map<std::string, DialogueValue> Values;

private:
    // Each write is heard, so a test also notices one that should not happen, as when a variable
    // is only read or declared.
    void Write(const std::string& name, DialogueValue value) {
        Values[name] = value;
        Hear(name + "=" + value.ToText());
    }
    REFLECTED
};
REFLECT(TestStorage, Engine::Component)
END

// Writes down what it is shown; the test goes on and answers.
class TestView : public DialogueView {
public:
    // Keeps done without calling it, so the talk stands at this line until the test calls GoOn.
    void RunLine(const DialogueLine& line, Done done) override {
        Hear((line.Speaker.empty() ? "" : line.Speaker + ": ") + line.Text());
        GoOn = std::move(done);
    }
    // Answers at once, so taking a line off the screen costs no wait.
    void DismissLine(Done done) override {
        Hear("off");
        done();
    }
    void InterruptLine(const DialogueLine&, Done) override { Hear("broken off"); }
    bool RunOptions(const std::vector<DialogueOption>& options, Callback<void(int)> choose) override {
        std::string all = "?";
        for (const auto& option : options) all += " " + option.Line.Text() + (option.IsAvailable ? "" : "(no)");
        Hear(all);
        Answer = std::move(choose);
        return true;
    }
    void DialogueComplete() override { Hear("view complete"); }

    Done GoOn;
    Callback<void(int)> Answer;

    REFLECTED
};
REFLECT(TestView, Engine::DialogueView)
END

class TestRunner : public DialogueRunner {
public:
    void OnCreated() override {
        SetVariableStorage(RefCast<DialogueStorage>(Get<TestStorage>()));
        DialogueRunner::OnCreated();
        DialogueStarted.Add(Bind<&TestRunner::HearStart>(this));
        DialogueComplete.Add(Bind<&TestRunner::HearEnd>(this));
        NodeStarted.Add(Bind<&TestRunner::HearNode>(this));
        NodeComplete.Add(Bind<&TestRunner::HearNodeEnd>(this));
    }
    std::string Next;  // begins when a talk ends

private:
    // The question mark would show that the runner didn't yet count as running when it told of the
    // start.
    void HearStart() { Hear(IsDialogueRunning() ? "start" : "start?"); }
    void HearEnd() {
        // The runner has to be free again by now, or the talk started from here would be turned
        // away.
        Hear(IsDialogueRunning() ? "end?" : "end");
        // Next is emptied before the talk begins, or the end of that talk would start it once
        // more.
        if (!Next.empty()) StartDialogue(std::exchange(Next, {}));
    }
    void HearNode(std::string name) { Hear("[" + name); }
    void HearNodeEnd(std::string name) { Hear(name + "]"); }

    REFLECTED
};
REFLECT(TestRunner, Engine::DialogueRunner)
END

class DialogueTests : public GameTest {
protected:
    DialogueTests() {
        gold = 0;
        heard.clear();
        // Registrations are static and outlive a test, so the destructor clears them. They have to
        // be there before Open creates the runner.
        DialogueActions::AddRegistration(&Register);
    }
    ~DialogueTests() override { DialogueActions::ClearRegistrations(); }

    void Open(std::string_view script) {
        // The runner reads its scripts from this folder, so the script is added before the scene
        // opens.
        AddContent("talks/Test.dialogue", script);
        OpenScene("objects:\n  Talks: {TestStorage: , TestRunner: {_views: [View], _scriptFolder: talks}}\n  View: {TestView: }\n");
        Runner = FindFirst<TestRunner>();
        View = FindFirst<TestView>();
        Frames(1);
    }
    // The start is heard inside the call, the first line only in a later frame; Run returns both.
    std::string Run(const std::string& node) {
        Runner->StartDialogue(node);
        Frames(2);
        return Take();
    }
    std::string GoOn() {
        View->GoOn();
        Frames(1);
        return Take();
    }
    std::string Answer(int index) {
        View->Answer(index);
        Frames(1);
        return Take();
    }

    Ref<TestRunner> Runner;
    Ref<TestView> View;
};

TEST_F(DialogueTests, ATalkRunsFromItsFirstNodeToTheEnd) {
    // The words after # are text ids. The answer "Leave" has no steps of its own, so the talk goes
    // on with the line below the answers.
    Open(R"(
node: Milena
<<declare $met = false>>
<<if $met>>
    Milena: You again.  #m1
<<else>>
    Milena: Well met, {$name}. You have {get_gold()}.  #m2
-> What now?  #m3
    <<set $met = true>>
    <<jump Milena-2 (night)>>
-> Buy the map. <<if get_gold() >= 50>>  #m4
    <<add_gold -50>>
-> Leave  #m5
She looks away.  #m6

node: Milena-2 (night)
Milena: Sleep.  #m7
)");
    Runner->Get<TestStorage>()->Values["$name"] = "Anna";
    Runner->StartDialogue("Milena");
    EXPECT_EQ(Take(), "start | [Milena") << "told inside the call";
    Frames(1);
    EXPECT_EQ(Take(), "Milena: Well met, Anna. You have 0.");
    View->GoOn();
    EXPECT_EQ(Take(), "") << "never inside the player's call";
    Frames(1);
    EXPECT_EQ(Take(), "off | ? What now? Buy the map.(no) Leave");
    // An answer shown as not available can't be chosen. The refusal leaves the question open, so
    // another answer is taken right after.
    EXPECT_THROW(View->Answer(1), OutOfRangeError);
    EXPECT_EQ(Answer(2), "She looks away.") << "the text goes on after the answers";
    EXPECT_EQ(GoOn(), "off | Milena] | view complete | end");
    EXPECT_FALSE(Runner->IsDialogueRunning());

    gold = 60;
    EXPECT_EQ(Run("Milena"), "start | [Milena | Milena: Well met, Anna. You have 60.");
    EXPECT_EQ(GoOn(), "off | ? What now? Buy the map. Leave");
    // The variable is written before the jump. The jump ends one node and starts the next within
    // the same talk, so no end is heard between them.
    EXPECT_EQ(Answer(0), "$met=True | Milena] | [Milena-2 (night) | Milena: Sleep.");
    EXPECT_EQ(GoOn(), "off | Milena-2 (night)] | view complete | end");
    // The declaration runs again but does not overwrite the stored value, so the condition holds
    // this time.
    EXPECT_EQ(Run("Milena"), "start | [Milena | Milena: You again.");
}

TEST_F(DialogueTests, FormulasCompute) {
    // Gives $declared its value of 0.1 without a talk being started, as one of the cases needs it.
    Open("node: A\n<<declare $declared = 0.1>>\n");
    DialogueActions actions = DialogueActions::Create();
    const auto compute = [&](const char* text) {
        return DialogueFormula(text, actions).Compute([&](const std::string& name) { return Runner->GetVariable(name); }).ToText();
    };
    // Operators of the same rank go from left to right, so "a" + 1 + 2 gives a12, but 1 + 2 + "a"
    // gives 3a. A remainder has the sign of its left side: -7 % 4 is -3. The unset $x takes the
    // kind that the other side needs. The last case shows that "and" stops at false, or it would
    // divide by zero.
    const struct {
        const char* Formula;
        const char* Result;
    } cases[] = {
        {"1 + 2 * 3 - 4 / 2", "5"},
        {"(1 + 2) * 3", "9"},
        {"-7 % 4", "-3"},
        {"0.1 + 0.2", "0.3"},
        {"10 - 3 - 2", "5"},
        {"1 / 3", "0.33333334"},
        {"\"a\" + 1 + 2", "a12"},
        {"1 + 2 + \"a\"", "3a"},
        {"shout(\"a, b\") + half(3)", "a, b!1.5"},
        {"2000000000 * 3", "6000000000"},
        {"not false and 1 < 2 or false", "True"},
        {"not (true and true)", "False"},
        {"$declared == 0.1", "True"},
        {"$x + 1", "1"},
        {"$x + \"a\"", "a"},
        {"$x == false and $x == 0 and $x == \"\"", "True"},
        {"2 >= 2 and 2 != 3 and 3 > 2 and 2 <= 2", "True"},
        {"\"true\" == true", "False"},
        {"false and get_gold() / 0 == 1", "False"},
    };
    for (const auto& [formula, result] : cases) EXPECT_EQ(compute(formula), result) << formula;
    // Gold is 0, so this divides by zero. Mixing a number with a truth value is an error of
    // another kind.
    EXPECT_THROW(compute("1 / get_gold()"), InvalidOperationError);
    EXPECT_THROW(compute("1 + true"), FormatError);
    EXPECT_EQ(Take(), "") << "reading writes nothing";
}

TEST_F(DialogueTests, CommandsGetTheirWords) {
    Open(R"(
node: A
<<give "two words" {1 + 1} TRUE>>
<<give "">>
<<give $x{get_gold()}y>>
<<abandon>>
<<abandon a "" "b c">>
<<point View Talks>>
<<point View Nobody>>
<<point View>>
)");
    // Quotes keep two words together, and an empty pair is a word of its own: hence the empty name
    // before 1 and the "<>". A formula in braces is filled in within a word, while the bare $x
    // stays plain text. TRUE counts in any case.
    EXPECT_EQ(Run("A"),
        "start | [A | two words 2 gift |  1 | $x0y 1 | <a> | <> | <b c> | View from Talks | View | View | A] | view complete | end");
}

TEST_F(DialogueTests, AWaitingCommandHoldsTheTalk) {
    Open("node: A\nLook.  #a\n<<wait 3>>\nThere.  #b\n");
    Run("A");
    EXPECT_EQ(GoOn(), "off | wait") << "begins with the line off the screen";
    // The command waits three frames from the one in which it began: two pass in silence, and the
    // third brings both its end and the next line.
    Frames(2);
    EXPECT_EQ(Take(), "");
    Frames(1);
    EXPECT_EQ(Take(), "waited | There.");
}

TEST_F(DialogueTests, WhatFailsNeverLeavesTheTalkRunning) {
    Open(R"(
node: Command
<<break>>
<<point Nobody>>
On.  #a
node: Formula
{1 / get_gold()}  #b
node: Circle
<<jump Circle>>
)");
    ExpectError("it broke");
    ExpectError("no active object \"Nobody\"");
    EXPECT_EQ(Run("Command"), "start | [Command | On.") << "a command that fails is passed over";
    // The line is still on the screen and its done has not been called; turning the view off has
    // to free the talk all the same.
    View->Owner().SetActive(false);
    Frames(1);
    EXPECT_EQ(Take(), "Command] | view complete | end") << "nobody waits for a view that is gone";
    View->Owner().SetActive(true);
    ExpectError("division by zero");
    // The line can't be put together, so it is not shown and the talk runs to its end.
    EXPECT_EQ(Run("Formula"), "start | [Formula | Formula] | view complete | end");
    // The node only jumps to itself without ever waiting, so the runner has to notice this and end
    // the talk by itself.
    ExpectError("runs in a circle");
    Run("Circle");
    EXPECT_FALSE(Runner->IsDialogueRunning());
    Take();

    ExpectError("it broke");
    ExpectError("no active object \"Nobody\"");
    Run("Command");
    // Turning the runner off ends the talk inside the call: the whole end is heard without another
    // frame.
    Runner->Owner().SetActive(false);
    EXPECT_EQ(Take(), "broken off | Command] | view complete | end");
    Runner->Owner().SetActive(true);
    // Turning it on again must not take up the old talk.
    Frames(3);
    EXPECT_EQ(Take(), "");
}

TEST_F(DialogueTests, OneTalkAtATimeAndTheNextMayFollowAtOnce) {
    Open("node: A\n<<stop>>\nNever.  #a\nnode: B\nB.  #b\n");
    const auto breadcrumbs = [] { return static_cast<LocalCrashReports&>(CrashReports::Get()).Breadcrumbs().size(); };
    // Starts B from inside the end of A, the moment when the runner is just free.
    Runner->Next = "B";
    Runner->StartDialogue("A");
    Frames(1);
    // The stop ends the node before its line, and the whole chain up to B's start takes one frame.
    EXPECT_EQ(Take(), "start | [A | A] | view complete | end | start | [B");
    Frames(1);
    EXPECT_EQ(Take(), "B.");
    const auto before = breadcrumbs();
    // B is still running, so this start is ignored and B stays.
    EXPECT_EQ(Run("A"), "");
    EXPECT_TRUE(Runner->IsDialogueRunning());
    GoOn();
    EXPECT_EQ(Run("a"), "") << "names count to the letter";
    // Two in all, across the start that was turned away and the one of a node that does not exist.
    EXPECT_EQ(breadcrumbs(), before + 2);
}

TEST_F(DialogueTests, TheLineComesAgainInANewLanguage) {
    AddContent("texts/languages.yaml", "[en, de]");
    // {0} is the place of the first formula in the line, here get_gold().
    AddContent("texts/de/Dialogue.yaml", "a: \"Du hast {0}.\"\nb: Geh\n");
    Localization::Install();
    Open("node: A\nYou have {get_gold()}.  #a\n-> Leave  #b\n");
    EXPECT_EQ(Run("A"), "start | [A | You have 0.");
    gold = 5;
    Localization::Select("de");
    // No answers are on the screen yet, so this does nothing and only the line is heard again.
    Runner->RunCurrentOptionsAgain();
    Runner->RunCurrentLineAgain();
    // Gold is 5 by now, but the line was computed with 0 and keeps that.
    EXPECT_EQ(Take(), "Du hast 0.") << "with the values that it had";
    EXPECT_EQ(GoOn(), "off | ? Geh");
    // The script's own text serves as the English one, as no file is given for it.
    EXPECT_EQ(Localization::GetFor("en", "Dialogue", "b"), "Leave");
    Localization::Select("en");
    Runner->RunCurrentOptionsAgain();
    EXPECT_EQ(Take(), "? Leave");
    EXPECT_EQ(Answer(0), "A] | view complete | end");
}

TEST_F(DialogueTests, MistakesAreFoundWhenScriptsAreRead) {
    const struct {
        const char* Script;
        const char* Error;
    } cases[] = {
        {"<<jump Nowhere>>", "no node \"Nowhere\""},
        {"<<add_golt 1>>", "no command \"add_golt\"; did you mean \"add_gold\"?"},
        {"{get_silver()}  #x", "no function \"get_silver\""},
        {"<<add_gold>>", "\"add_gold\" takes 1 values, not 0"},
        {"<<give a 1 true b>>", "\"give\" takes 1 to 3 values, not 4"},
        {"<<add_gold much>>", "\"much\" is no number"},
        {"<<add_gold 1.5>>", "\"1.5\" is no whole number"},
        {"<<set $x = half(\"a\")>>", "\"a\" is no number"},
        {"<<set $x = (1>>", "\")\" is missing"},
        {"One.  #x\nTwo.  #x", "text id \"x\" is used in"},
        {"<<else>>", "doesn't follow a condition"},
        {"One.  #x\n    Two.  #y", "stands deeper"},
        {"-> a  #x1\n-> b  #x2\n-> c  #x3\n-> d  #x4\n-> e  #x5", "more than 4 answers"},
        {"One.  #x\nnode: A", "two nodes \"A\""},
    };
    // Each mistake stands inside node A with a sound node B after it, so the test sees that one
    // bad node does not cost the others.
    for (const auto& [script, error] : cases) {
        DialogueScripts scripts(DialogueActions::Create());
        ExpectError(error);
        scripts.Load("Test", std::string("node: A\n") + script + "\nnode: B\nFine.  #fine\n");
        // A jump may lead to a node in a script that is loaded later, so targets are checked in a
        // step of their own after loading.
        scripts.CheckReferences();
        EXPECT_TRUE(scripts.Find("B")) << script << ": the others are there";
    }
}

TEST_F(DialogueTests, TextsKeepTheirOwnPlaceholders) {
    // Only "hi" gives the opening bracket; any other selector, "/hi" included, gives the closing
    // one.
    AddSmartSource([](std::string_view selector) -> std::optional<SmartArgument> { return SmartArgument(selector == "hi" ? "<" : ">"); });
    DialogueScripts scripts(DialogueActions::Create());
    scripts.Load("Test", "node: A\nTake {hi}{get_gold()}{/hi} <b>gold</b>: {{all}} of it, {shout(\"x\")}  #a\n");
    const SmartArgument values[] = {7, "x!"};
    // The two formulas became the places 0 and 1, filled with 7 and "x!", while {hi} went to the
    // source above. Doubled braces come out as single ones.
    EXPECT_EQ(Localization::GetFor("en", "Dialogue", "a", values), "Take <7> <b>gold</b>: {all} of it, x!");
    // The text has a colon, but what stands before it is no plain name, so it stays part of the
    // line.
    EXPECT_EQ(scripts.Find("A")->Steps[0].Text.Speaker, "") << "only a name speaks";
    // The sources are shared by the whole program, so they are cleared for the tests that follow.
    ClearSmartSources();
}
