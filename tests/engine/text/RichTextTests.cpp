/*
 * Checks how text with tags is parsed into runs that share one look. Describe turns the parsed
 * result back into a line of text with the changes in braces, and Read parses and describes in one
 * go, so a test is a pair of strings. The cases cover nesting and overlapping tags, tags that are
 * malformed and must stay visible, broken UTF-8, and pictures between letters.
 */
#include "engine/text/RichText.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Format.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Culture.h"
#include "engine/text/Font.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

std::string Describe(const TextLength& length) {
    return Format("{0}{1}", length.Value, length.Unit == TextLength::In::Em ? "em" : length.Unit == TextLength::In::Percent ? "%" : "");
}

// The text, with what changes in braces: "one{bold}two{}three".
std::string Describe(const RichText& text) {
    std::string result;
    for (std::size_t i = 0; i < text.Runs.size(); ++i) {
        const TextRun& run = text.Runs[i];
        const TextLook& look = run.Look;
        std::string said;
        const auto say = [&](const std::string& part) { said += (said.empty() ? "" : " ") + part; };
        if (look.IsBold) say("bold");
        if (look.IsItalic) say("italic");
        if (look.IsUnderlined) say("underlined");
        if (look.IsStruck) say("struck");
        if (look.StaysWhole) say("whole");
        if (look.Color)
            say(Format(
                "{0},{1},{2}", std::lround(look.Color->R * 255), std::lround(look.Color->G * 255), std::lround(look.Color->B * 255)));
        if (look.Alpha != 1) say(Format("alpha {0}", std::lround(look.Alpha * 255)));
        if (look.Font) say(look.Font->Name());
        if (look.Material) say("outline");
        // Compared with the look of a fresh TextLook, so a size is named only where a tag has
        // changed it.
        if (look.Size != TextLook().Size) say("size " + Describe(look.Size));
        if (look.Rise.Value != 0) say("rise " + Describe(look.Rise));
        if (look.Spacing.Value != 0) say("spacing " + Describe(look.Spacing));
        if (look.Indent.Value != 0) say("indent " + Describe(look.Indent));
        if (look.RightMargin.Value != 0) say("margin " + Describe(look.RightMargin));
        if (look.LineHeight) say("line " + Describe(*look.LineHeight));
        if (look.Alignment)
            say(std::vector<std::string>{"left", "center", "right", "justified"}[static_cast<std::size_t>(*look.Alignment)]);
        // Link is an index into the text's list of links; a negative one means none.
        if (look.Link >= 0) say("link " + text.Links[static_cast<std::size_t>(look.Link)]);
        if (run.Gap) say("gap " + Describe(*run.Gap));
        if (run.Picture) say("picture " + run.Picture->Name() + (run.PictureColor ? " colored" : ""));
        // A plain first run gets no braces. Later runs get them even when empty, so "{}" marks the
        // return to the plain look.
        if (i > 0 || !said.empty()) result += "{" + said + "}";
        // A run stores only where it begins; it ends where the next one begins, or with the text.
        const std::size_t end = i + 1 < text.Runs.size() ? text.Runs[i + 1].From : text.Text.size();
        // A gap or a picture is a run without letters of its own, so there is nothing to copy for
        // it.
        if (!run.IsInserted()) result += text.Text.substr(run.From, end - run.From);
    }
    return result;
}

std::string Read(std::string_view source, FontStyle style = FontStyle::Normal) {
    return Describe(RichText::Parse(source, style, true, Culture::Of("en")));
}

}

class RichTextTests : public GameTest {};

TEST_F(RichTextTests, UnderstandsTags) {
    // Closing a tag brings back the value before it: after size 24 inside 50%, the text is 50%
    // again. Changes at the same place make one run, as with alpha and strike before "new". Alpha
    // is read as hexadecimal, 88 being 136. Upper case can lengthen the text, as ß becomes SS, so
    // positions in runs count in the converted text.
    const std::pair<const char*, const char*> cases[] = {
        {"plain", "plain"},
        {"a <#FF5500>b</color> c", "a {255,85,0}b{} c"},
        {"<#00000000>..", "{0,0,0 alpha 0}.."},
        {"<color=red>r</color><color=#91877d>g<color=grey>h", "{209,74,59}r{145,135,125}g{128,128,128}h"},
        {"<s><alpha=#88>old<alpha=#FF></s>new", "{struck alpha 136}old{}new"},
        {"<b>b<i>c</i></b><u>d</u><nobr>e f</nobr>", "{bold}b{bold italic}c{underlined}d{whole}e f"},
        {"<uppercase>straße <b>é</b></uppercase>x", "STRASSE {bold}É{}x"},
        {"<size=50%>a<size=24>b</size>c<size=2em>d", "{size 50%}a{size 24}b{size 50%}c{size 2em}d"},
        {"<voffset=-0.1em>a</voffset><voffset=0.25e>b", "{rise -0.1em}a{rise 0.25em}b"},
        {"<cspace=-0.08e>a</cspace>b", "{spacing -0.08em}a{}b"},
        {"a<space=1em>b", "a{gap 1em}{}b"},
        {"a<line-height=120%>\n</line-height>b", "a{line 120%}\n{}b"},
        {"<indent=4%>a</indent><margin-right=15%>b<align=\"left\">c", "{indent 4%}a{margin 15%}b{margin 15% left}c"},
        {"<link=\"id 7\">name</link>: <link=x>y", "{link id 7}name{}: {link x}y"},
        {"<font=Merriweather-Regular SDF>a</font>b", "{Merriweather-Regular SDF}a{}b"},
        {"<font=\"Merriweather-Light SDF\" material=\"Merriweather-Light Atlas Material Outline\">></font>b",
            "{Merriweather-Light SDF outline}>{}b"},
    };
    for (const auto& [source, expected] : cases) EXPECT_EQ(Read(source), expected) << source;
}

TEST_F(RichTextTests, TagsMayOverlapAndStayOpen) {
    // Each kind of tag is closed on its own, whatever was opened in between: the colour outlives
    // the bold it began in.
    EXPECT_EQ(Read("<b>a<#FF0000>b</b>c</color>d"), "{bold}a{bold 255,0,0}b{255,0,0}c{}d");
    // A second opening in place of a closing: bold goes on.
    EXPECT_EQ(Read("<size=90%><b>a<b></size>b</b>c"), "{bold size 90%}a{bold}bc");
    // Closing tags without an opening are swallowed and start no new run.
    EXPECT_EQ(Read("a</b></color></size>b"), "ab");
    EXPECT_EQ(Read("<i>x</i>", FontStyle::Bold | FontStyle::UpperCase), "{bold italic}X");
}

TEST_F(RichTextTests, ShowsWhatIsNoTag) {
    // An unknown name, a value that can't be read, or a font or sprite that doesn't exist leaves
    // the whole tag in the text as it was typed.
    for (const char* text : {"1 < 2 and 3 > 2", "<", "<>", "a <unknown> b", "<size=big>a", "<color=#12>a", "<font=Nowhere>a",
             "<sprite=\"Nowhere\" index=0>", "<b\n>"})
        EXPECT_EQ(Read(text), text);
    // The closing noparse is found in either case of letters; without one, as in the next check,
    // the rest of the text stays raw.
    EXPECT_EQ(Read("<noparse><b>a</b></NOPARSE><b>c"), "<b>a</b>{bold}c");
    EXPECT_EQ(Read("<NoParse><color=red>open"), "<color=red>open");
    EXPECT_EQ(Describe(RichText::Parse("<b>a", FontStyle::Normal, false, Culture::Of("en"))), "<b>a");
}

TEST_F(RichTextTests, SurvivesBrokenLettersFromOutside) {
    // The lone C3 and the FF become one replacement character each, and parsing goes on, so the
    // tag after them still works. The carriage return and the control character vanish, the line
    // feed stays.
    const RichText text = RichText::Parse("caf\xC3 \xFF<b>ok\r\n\x01", FontStyle::Normal, true, Culture::Of("en"));
    EXPECT_EQ(Describe(text), "caf\uFFFD \uFFFD{bold}ok\n");
}

TEST_F(RichTextTests, PicturesStandBetweenLetters) {
    const auto gold = std::make_shared<Sprite>(Asset<Texture>(std::make_shared<Texture>(20, 10, TextureKind::Color)), Rect{0, 0, 20, 10});
    gold->SetIdentity("typography/Sprite/Gold");
    AssetStore::Add(gold);
    // Two pictures side by side stay two runs, even with the same sprite. The empty braces after
    // them start the run of the letters that follow.
    EXPECT_EQ(
        Read("5<sprite=\"Gold\" index=0 color=#00FF00FF><sprite=\"Gold\" index=0> left"), "5{picture Gold colored}{picture Gold}{} left");
}
