/*
 * Turns the text of a content file into a tree of ContentNode in one pass. NextLine finds the next
 * line that counts and its indentation; Block judges by the start of that line whether a list, a
 * map or a single value begins, and lists and maps call Block again for what stands further in. A
 * block leaves the first line it can't use as the current one for its caller, so these steps share
 * _line, _indent and _content. Value, Brackets and Quoted read within a line and cut what they
 * took off the front. The first mistake throws and ends the reading.
 */
#include "engine/scene/ContentNode.h"

#include "engine/object/Format.h"

namespace Engine {

ContentError::ContentError(std::string_view file, int line, std::string_view message)
    : FormatError(Format("{0}:{1}: {2}", file, line, message)) {}

// Texts, lists and empty nodes come from the parser without entries, so asking them gives null;
// ContentReader counts on that when it looks for "type" or "template". The pointer holds only
// until entries are added or removed.
const ContentNode* ContentNode::Find(std::string_view key) const {
    for (const auto& [name, value] : _entries)
        if (name == key) return &value;
    return nullptr;
}

void ContentNode::Remove(std::string_view key) {
    std::erase_if(_entries, [key](const Entry& entry) { return entry.first == key; });
}

// Holds views into the caller's text, which must outlive the parser; nodes get copies of their
// own, so the tree may outlive both.
class ContentParser {
public:
    ContentParser(std::string_view text, std::string_view file) : _rest(text), _file(file) { NextLine(); }

    ContentNode Document() {
        ContentNode root;
        if (_hasLine) root = Block(_indent);
        // A block stops at a line further out than its own. At the top nobody is left to take it:
        // a file that begins at column 2 can't go on at column 0.
        if (_hasLine) Fail("this line is indented less than the file began");
        return root;
    }

private:
    [[noreturn]] void Fail(std::string_view message) const { throw ContentError(_file, _line, message); }

    // Goes to the next line that holds something.
    void NextLine() {
        while (!_rest.empty()) {
            const auto end = _rest.find('\n');
            _raw = _rest.substr(0, end);
            _rest.remove_prefix(end == std::string_view::npos ? _rest.size() : end + 1);
            // Counted before the line is looked at, so the first is 1 and skipped lines count too;
            // 0 is left to mean that no line was set.
            ++_line;
            if (_raw.ends_with('\r')) _raw.remove_suffix(1);
            const auto start = _raw.find_first_not_of(' ');
            if (start == std::string_view::npos || _raw[start] == '#') continue;
            if (_raw[start] == '\t') Fail("indent with blanks, not with tabs");
            _indent = static_cast<int>(start);
            _content = _raw.substr(start);
            if (_content == "---") continue;
            _hasLine = true;
            return;
        }
        _hasLine = false;
    }

    // The rest of the current line becomes a line of its own, further in.
    void Descend(std::size_t consumed) {
        // For "- name: x" at column 2 this drops two characters: "name: x" now stands at column 4,
        // and a line below that starts at column 4 continues the same map.
        _indent += static_cast<int>(consumed);
        _content.remove_prefix(consumed);
    }

    ContentNode Block(int indent) {
        ContentNode node;
        node._line = _line;
        // Lists are looked for first, as "- name: x" would also pass for a map with the key "-
        // name".
        if (_content.starts_with("- ") || _content == "-") List(node, indent);
        else if (KeyLength(_content) != std::string_view::npos) Map(node, indent);
        else {
            node = Scalar(_content);
            NextLine();
        }
        return node;
    }

    void List(ContentNode& node, int indent) {
        node._kind = ContentNode::Kind::List;
        while (_hasLine && _indent == indent && (_content.starts_with("- ") || _content == "-")) {
            const auto start = _content.find_first_not_of(' ', 1);
            if (start == std::string_view::npos || _content[start] == '#') {
                NextLine();
                node._items.push_back(_hasLine && _indent > indent ? Block(_indent) : EmptyNode());
            } else {
                Descend(start);
                node._items.push_back(Block(_indent));
            }
        }
        CheckIndent(indent);
    }

    void Map(ContentNode& node, int indent) {
        node._kind = ContentNode::Kind::Map;
        while (_hasLine && _indent == indent) {
            const auto length = KeyLength(_content);
            if (length == std::string_view::npos) Fail("expected \"name: value\"");
            const int line = _line;
            std::string key = Unquoted(_content.substr(0, length));
            if (node.Find(key)) Fail("\"" + key + "\" stands here twice");
            std::string_view value = Trimmed(_content.substr(length + 1));
            if (value.starts_with('#')) value = {};
            ContentNode child;
            if (value == "|") child = Literal(indent);
            else if (!value.empty()) {
                child = Scalar(value);
                NextLine();
            } else {
                NextLine();
                // Lists may stand as far out as their name.
                const bool isInside = _hasLine && (_indent > indent || (_indent == indent && _content.starts_with("- ")));
                if (isInside) child = Block(_indent);
            }
            // A child that got no line of its own, as after a name with nothing below it, takes
            // the line of its name.
            if (child._line == 0) child._line = line;
            node._entries.emplace_back(std::move(key), std::move(child));
        }
        CheckIndent(indent);
    }

    // A block ends at a line with another indentation. One further out is the caller's; one
    // further in belongs to nothing: after "a: 1" an indented "b: 2" fails here.
    void CheckIndent(int indent) const {
        if (_hasLine && _indent > indent) Fail("this line is indented more than those it belongs to");
    }

    // Text as it stands, line by line, until the indentation ends.
    ContentNode Literal(int indent) {
        // Reads _rest directly, as NextLine would skip blank lines and those that begin with #,
        // which are part of the text here. So the lines must be counted here as well.
        ContentNode node;
        node._kind = ContentNode::Kind::Text;
        node._line = _line;
        int inner = -1;
        std::string text;
        while (!_rest.empty()) {
            const auto end = _rest.find('\n');
            const std::string_view line = _rest.substr(0, end);
            const auto start = line.find_first_not_of(' ');
            if (start != std::string_view::npos) {
                if (static_cast<int>(start) <= indent) break;
                if (inner < 0) inner = static_cast<int>(start);
                // The first line sets how much is cut off. With inner 4, lines that start at 4, 6
                // and 3 lose 4, 4 and 3 blanks, so the second keeps two and the third loses none
                // of its words.
                text += line.substr(std::min(static_cast<std::size_t>(inner), start));
            }
            text += '\n';
            _rest.remove_prefix(end == std::string_view::npos ? _rest.size() : end + 1);
            ++_line;
        }
        while (text.ends_with('\n')) text.pop_back();
        node._text = std::move(text);
        NextLine();
        return node;
    }

    // --- within a line ---

    static std::string_view Trimmed(std::string_view text) {
        while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
        while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
        return text;
    }

    // Up to the colon that ends a name; npos when the line has none.
    static std::size_t KeyLength(std::string_view line) {
        std::size_t i = 0;
        if (line.starts_with('"')) {
            i = line.find('"', 1);
            // In "a b": 1 the closing quote is at 4 and the colon at 5, which is returned. The
            // quotes are part of the length; Unquoted takes them off.
            return i != std::string_view::npos && i + 1 < line.size() && line[i + 1] == ':' ? i + 1 : std::string_view::npos;
        }
        if (line.starts_with('[') || line.starts_with('{')) return std::string_view::npos;
        for (; i < line.size(); ++i) {
            // A colon counts only before a blank or the end. For at 12:30: noon the result is 8,
            // as the colon at 5 is followed by a digit.
            if (line[i] == ':' && (i + 1 == line.size() || line[i + 1] == ' ')) return i;
            if (line[i] == '#' && i > 0 && line[i - 1] == ' ') break;
        }
        return std::string_view::npos;
    }

    std::string Unquoted(std::string_view text) const {
        text = Trimmed(text);
        return text.starts_with('"') ? Quoted(text) : std::string(text);
    }

    ContentNode EmptyNode() const {
        ContentNode node;
        node._line = _line;
        return node;
    }

    ContentNode TextNode(std::string text) const {
        ContentNode node = EmptyNode();
        node._kind = ContentNode::Kind::Text;
        node._text = std::move(text);
        return node;
    }

    ContentNode Scalar(std::string_view text) const {
        ContentNode node = Value(text, false);
        // Value has cut off what it read, and only a comment may be left: "a" b fails, since b
        // follows the closing quote.
        text = Trimmed(text);
        if (!text.empty() && !text.starts_with('#')) Fail("\"" + std::string(text) + "\" doesn't belong here");
        return node;
    }

    // Takes one value off the front of the text. Inside brackets it ends at a comma or bracket.
    ContentNode Value(std::string_view& text, bool isInBrackets) const {
        text = Trimmed(text);
        if (text.starts_with('"')) return TextNode(Quoted(text));
        if (text.starts_with('[')) return Brackets(text, ']');
        if (text.starts_with('{')) return Brackets(text, '}');
        std::size_t end = 0;
        // Without a blank before it, # is part of the value: a#1 stays whole, while a #1 ends
        // after a.
        while (end < text.size() && !(text[end] == '#' && end > 0 && text[end - 1] == ' ') &&
            !(isInBrackets && (text[end] == ',' || text[end] == ']' || text[end] == '}')))
            ++end;
        const std::string_view plain = Trimmed(text.substr(0, end));
        text.remove_prefix(end);
        if (plain.empty() || plain == "~" || plain == "null") return EmptyNode();
        return TextNode(std::string(plain));
    }

    ContentNode Brackets(std::string_view& text, char close) const {
        ContentNode node = EmptyNode();
        node._kind = close == ']' ? ContentNode::Kind::List : ContentNode::Kind::Map;
        text.remove_prefix(1);
        while (true) {
            text = Trimmed(text);
            if (text.empty()) Fail(std::string("the bracket isn't closed by \"") + close + "\" on this line");
            // Asked before each value, so a comma right before the closing bracket adds nothing:
            // [a, ] has one item, while [a, , b] has three with an empty one in between.
            if (text.front() == close) break;
            if (close == ']') node._items.push_back(Value(text, true));
            else {
                const auto length = KeyLength(text);
                if (length == std::string_view::npos) Fail("expected \"name: value\" between the brackets");
                std::string key = Unquoted(text.substr(0, length));
                text.remove_prefix(length + 1);
                node._entries.emplace_back(std::move(key), Value(text, true));
            }
            text = Trimmed(text);
            if (text.starts_with(',')) text.remove_prefix(1);
            else if (!text.empty() && !text.starts_with(close)) Fail("expected a comma");
        }
        text.remove_prefix(1);
        return node;
    }

    std::string Quoted(std::string_view& text) const {
        std::string result;
        for (std::size_t i = 1; i < text.size(); ++i) {
            if (text[i] == '"') {
                text.remove_prefix(i + 1);
                return result;
            }
            // Characters other than n and t stand for themselves after a backslash, which is how
            // quotes and backslashes get into a text.
            if (text[i] == '\\' && i + 1 < text.size()) {
                const char escaped = text[++i];
                result += escaped == 'n' ? '\n' : escaped == 't' ? '\t' : escaped;
            } else result += text[i];
        }
        Fail("the text isn't closed by a quote on this line");
    }
    std::string Quoted(const std::string_view& text) const {
        std::string_view copy = text;
        return Quoted(copy);
    }

    std::string_view _rest;
    std::string_view _file;
    std::string_view _raw, _content;
    int _line = 0, _indent = 0;
    bool _hasLine = false;
};

ContentNode ParseContent(std::string_view text, std::string_view fileName) { return ContentParser(text, fileName).Document(); }

}
