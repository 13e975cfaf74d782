#pragma once
#include "engine/object/Error.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

// One value of a content file: a text, a list, or a map that keeps its order. It knows its line, for messages.
class ContentNode {
public:
    enum class Kind { Empty, Text, List, Map };
    using Entry = std::pair<std::string, ContentNode>;

    ContentNode() = default;
    ContentNode(std::string text, int line) : _kind(Kind::Text), _line(line), _text(std::move(text)) {}

    Kind GetKind() const { return _kind; }
    bool IsEmpty() const { return _kind == Kind::Empty; }
    const std::string& Text() const { return _text; }
    const std::vector<ContentNode>& Items() const { return _items; }
    const std::vector<Entry>& Entries() const { return _entries; }
    std::vector<Entry>& Entries() { return _entries; }
    // Where one may stand for a list of one.
    std::span<const ContentNode> OneOrMore() const { return _kind == Kind::List ? _items : std::span(this, 1); }
    const ContentNode* Find(std::string_view key) const;
    ContentNode* Find(std::string_view key) { return const_cast<ContentNode*>(std::as_const(*this).Find(key)); }
    int Line() const { return _line; }
    void Remove(std::string_view key);

private:
    friend class ContentParser;
    Kind _kind = Kind::Empty;
    int _line = 0;
    std::string _text;
    std::vector<ContentNode> _items;
    std::vector<Entry> _entries;
};

// A mistake in a content file, with its place: "content/scenes/Boot.yaml:12: ...".
class ContentError : public FormatError {
public:
    ContentError(std::string_view file, int line, std::string_view message);
    const char* KindName() const override { return "ContentError"; }
};

// Reads the plain subset of YAML that content files use; content/README.md shows it.
ContentNode ParseContent(std::string_view text, std::string_view fileName);

}
