/*
 * Walks content nodes side by side with the reflected types they describe and collects the asset
 * keys it meets. An object leads to its components, Fields matches names to declared fields, and
 * Value descends by kind until it reaches an asset. The public functions differ in where they
 * enter this walk, and a fresh Search for each call keeps their results apart. The same asset can
 * be listed more than once.
 */
#include "engine/scene/AssetNeeds.h"

#include "engine/object/Component.h"
#include "engine/object/Type.h"
#include "engine/object/ValueType.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"
#include "engine/scene/ContentStyle.h"
#include "engine/scene/Template.h"

namespace Engine {

namespace {

class Search {
public:
    explicit Search(const ContentNode* families) : _families(families) {}

    void Objects(const ContentNode& children) {
        for (const auto& [name, child] : children.Entries()) Object(child);
        for (const ContentNode& child : children.Items()) Object(child);
    }

    void Object(const ContentNode& object) {
        for (const auto& [name, value] : object.Entries()) {
            if (name == "template") Add(typeid(Template), value);
            else if (name == "children") Objects(value);
            else if (const Type* type = Type::FindNamed(name.substr(0, name.find(' ')), Type::Of<Component>())) Fields(*type, value, 0);
        }
    }

    void Fields(const Type& type, const ContentNode& fields, int depth) {
        // A family can itself say "like", so depth grows with each step, and at 20 no more are
        // followed. Two families that name each other would otherwise recurse forever.
        if (const ContentNode* like = fields.Find("like"); like && depth < 20)
            for (const ContentNode& name : like->OneOrMore())
                if (const ContentNode* family = ContentStyle::Find(_families, name.Text()).Fields) Fields(type, *family, depth + 1);
        for (const auto& [name, value] : fields.Entries())
            if (const Field* field = type.FindField(name)) Value(*field->Value, value);
    }

    std::vector<AssetNeed> Found;

private:
    // Keeping the address of the type_info is fine, as it lives until the program ends. Nodes
    // other than text hold no key and are passed over.
    void Add(const std::type_info& type, const ContentNode& key) {
        if (key.GetKind() == ContentNode::Kind::Text) Found.push_back({&type, key.Text()});
    }

    // Without a "type" entry the expected type itself is used; a name that isn't found skips the
    // whole node.
    void Polymorphic(const Type& expected, const ContentNode& node) {
        const ContentNode* name = node.Find("type");
        const Type* type = name ? Type::FindNamed(name->Text(), expected) : &expected;
        if (type) Fields(*type, node, 0);
    }

    void Value(const ValueType& type, const ContentNode& node) {
        switch (type.Kind()) {
            case ValueKind::Record: return Fields(*type.Object(), node, 0);
            case ValueKind::Optional: return Value(*type.Element(), node);
            case ValueKind::List:
                for (const ContentNode& item : node.Items()) Value(*type.Element(), item);
                // On a temporary optional, value_or returns a vector of its own, which the loop
                // keeps alive.
                for (const std::string& key : AssetNeeds::KeysOfFolders(type, node).value_or(std::vector<std::string>()))
                    Found.push_back({type.Element()->AssetType(), key});
                return;
            case ValueKind::Map:
                for (const auto& [key, item] : node.Entries()) Value(*type.Element(), item);
                return;
            case ValueKind::Shared: return Polymorphic(*type.Object(), node);
            case ValueKind::Asset:
                // A map here is an asset written in place, so its fields are searched for further
                // assets instead of taking a key.
                if (node.GetKind() == ContentNode::Kind::Map && type.Object()) Polymorphic(*type.Object(), node);
                else Add(*type.AssetType(), node);
                return;
            default: return;
        }
    }

    const ContentNode* _families;
};

}

// No value means that the list isn't written with folders; an empty vector means that the folders
// hold nothing suitable.
std::optional<std::vector<std::string>> AssetNeeds::KeysOfFolders(const ValueType& list, const ContentNode& node) {
    const ContentNode* in = list.Element()->Kind() == ValueKind::Asset && list.Element()->Object() ? node.Find("in") : nullptr;
    if (!in) return {};
    std::vector<std::string> keys;
    // Wraps a single folder so that one loop serves both forms: `{in: [a, b]}` gives the keys of
    // a, then those of b.
    const std::vector<ContentNode> one{*in};
    for (const ContentNode& folder : in->GetKind() == ContentNode::Kind::List ? in->Items() : one)
        for (std::string& key : AssetStore::KeysIn(folder.Text(), *list.Element()->Object())) keys.push_back(std::move(key));
    return keys;
}

std::vector<AssetNeed> AssetNeeds::OfObjects(const ContentNode& children, const ContentNode* families) {
    Search search(families);
    search.Objects(children);
    // Found is a member, not a local variable, so without the move it would be copied.
    return std::move(search.Found);
}

std::vector<AssetNeed> AssetNeeds::OfObject(const ContentNode& object, const ContentNode* families) {
    Search search(families);
    search.Object(object);
    return std::move(search.Found);
}

std::vector<AssetNeed> AssetNeeds::OfFields(const Type& type, const ContentNode& fields, const ContentNode* families) {
    Search search(families);
    search.Fields(type, fields, 0);
    return std::move(search.Found);
}

}
