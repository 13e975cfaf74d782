/*
 * Builds objects from parsed content. Nodes are queued in _pending; BuildNext takes one, makes or
 * finds its object, reads properties and components into it and queues its children. ReadValue
 * does the reading below that, choosing by the kind of the target and calling itself or ReadFields
 * for what is nested. Mistakes are gathered instead of ending the work, so one run can tell of
 * many. References are only noted, since what they name may be built later. So the order is: add,
 * BuildNext until it returns false, resolve, then ReportMistakes. The nodes must live until the
 * building is done.
 */
#include "engine/scene/ContentReader.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetNeeds.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/ContentStyle.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"

#include <charconv>

namespace Engine {

// Doesn't stop anything: whoever calls it must return or go on with a usable value. The place is
// written in now, as _file changes while families from other files are read.
void ContentReader::Mistake(const ContentNode& at, std::string_view message) {
    _mistakes.push_back(ContentError(_file, at.Line(), message).what());
}

void ContentReader::ReportMistakes() const {
    for (const std::string& mistake : _mistakes) Errors::Report(FormatError(mistake), "content");
}

// --- records ---

void ContentReader::ReadFields(const Type& type, void* object, const ContentNode& map) {
    // The innermost record, which groups the names that are read in it. It is put back afterwards,
    // so that fields after a nested record belong to the outer one again.
    const void* const outer = std::exchange(_record, object);
    ReadEntries(type, object, map, 0);
    _record = outer;
    ContentNames::SetPlace(_file, map.Line(), object);
    try {
        type.AfterReading(object);
    } catch (const Error& error) {
        Mistake(map, error.what());
    }
}

// Families are read first and the record's own fields after them, so a number that is 3 in the
// family and 5 in the record ends as 5. Fields that nobody gives keep what the object had. depth
// tells how many families deep this is: one that is like itself would never end, so at depth 21
// the next family is told as a mistake.
void ContentReader::ReadEntries(const Type& type, void* object, const ContentNode& map, int depth) {
    if (map.IsEmpty()) return;
    if (map.GetKind() != ContentNode::Kind::Map) return Mistake(map, type.FullName() + " wants fields, one a line");
    if (const ContentNode* like = map.Find("like")) {
        for (const ContentNode& name : like->OneOrMore()) {
            const auto [family, file] = ContentStyle::Find(_families, name.Text());
            if (!family) Mistake(name, "there is no family \"" + name.Text() + "\"");
            else if (depth > 20) Mistake(name, "the family \"" + name.Text() + "\" is like itself");
            else {
                const std::string own = file ? std::exchange(_file, *file) : _file;  // for mistakes in there
                ReadEntries(type, object, *family, depth + 1);
                _file = own;
            }
        }
    }
    for (const auto& [name, node] : map.Entries()) {
        const Field* field = type.FindField(name);
        // Some records have a field of that name; for all others it tells which kind this is.
        if (name == "like" || (name == "type" && !field)) continue;
        if (field) {
            // What a template's copy referred to there is overwritten.
            std::erase_if(_references, [&](const auto& each) { return each.Owner == object && each.Field == field; });
            ReadValue(*field->Value, field->Address(object), node);
            continue;
        }
        std::vector<std::string> names;
        for (const Field* each : type.Fields()) names.push_back(each->Name);
        Mistake(node, type.FullName() + " has no field \"" + name + "\"" + DidYouMean(name, names));
    }
}

// Makes an object of the expected type, or of the derived one that "type" names. Null means that a
// mistake was noted; after a mistake within the fields the object is still returned, with the
// other fields read.
std::shared_ptr<SharedObject> ContentReader::ReadShared(const Type& expected, const ContentNode& node) {
    const Type* type = &expected;
    if (const ContentNode* name = node.Find("type")) {
        type = Type::FindNamed(name->Text(), expected);
        if (!type) {
            std::vector<std::string> names;
            for (const Type* derived : Type::DerivedFrom(expected)) names.push_back(derived->ShortName());
            Mistake(*name, "\"" + name->Text() + "\" is no " + expected.FullName() + DidYouMean(name->Text(), names));
            return nullptr;
        }
    }
    auto object = type->CreateShared();
    if (!object) {
        Mistake(node, type->FullName() + " is abstract: say which kind with \"type:\"");
        return nullptr;
    }
    // Fields are found from the start of the whole object, which a dynamic_cast to void* gives;
    // the SharedObject part may lie elsewhere in it.
    ReadFields(*type, dynamic_cast<void*>(object.get()), node);
    return object;
}

// Reads one node into the value at that address. An empty node leaves numbers and bools as they
// were, but clears texts, optionals, lists, maps and references. An Error thrown on the way is
// noted at the innermost node being read, and its neighbours are still read.
void ContentReader::ReadValue(const ValueType& type, void* value, const ContentNode& node) {
    const auto wantText = [&] {
        if (node.GetKind() == ContentNode::Kind::Text) return true;
        if (!node.IsEmpty()) Mistake(node, "expected a single value, a " + type.Name());
        return false;
    };
    try {
        switch (type.Kind()) {
            case ValueKind::Bool:
                if (!wantText()) return;
                if (node.Text() != "true" && node.Text() != "false")
                    return Mistake(node, "\"" + node.Text() + "\" is neither true nor false");
                return type.SetInteger(value, node.Text() == "true");
            case ValueKind::Int32:
            case ValueKind::Int64: {
                if (!wantText()) return;
                long long number = 0;
                const char* end = node.Text().data() + node.Text().size();
                // from_chars stops at the first character that doesn't fit, so both checks are
                // needed: "12a" gives 12 without an error but leaves the "a", while a number
                // beyond 64 bits gives an error.
                const auto [after, error] = std::from_chars(node.Text().data(), end, number);
                if (error != std::errc() || after != end) return Mistake(node, "\"" + node.Text() + "\" is no whole number");
                return type.SetInteger(value, number);
            }
            case ValueKind::Float:
            case ValueKind::Double: {
                if (!wantText()) return;
                double number = 0;
                const char* end = node.Text().data() + node.Text().size();
                const auto [after, error] = std::from_chars(node.Text().data(), end, number);
                if (error != std::errc() || after != end) return Mistake(node, "\"" + node.Text() + "\" is no number");
                return type.SetNumber(value, number);
            }
            case ValueKind::Text:
                if (node.IsEmpty()) return type.SetText(value, "");
                if (wantText()) type.SetText(value, node.Text());
                return;
            case ValueKind::Enum: {
                // Flags may be listed: [Shop, Drop].
                long long flags = 0;
                // Their bits are joined: members of value 1 and 4 give 5. With one unknown name
                // nothing is set.
                for (const ContentNode& item : node.OneOrMore()) {
                    const auto member = type.Enum()->Parse(item.Text());
                    if (member) {
                        flags |= *member;
                        continue;
                    }
                    std::vector<std::string> names;
                    for (const auto& each : type.Enum()->Members()) names.push_back(each.Name);
                    return Mistake(item, "\"" + item.Text() + "\" is no " + type.Enum()->FullName() + DidYouMean(item.Text(), names));
                }
                return type.SetInteger(value, flags);
            }
            case ValueKind::Formatted:
                // Must come before SetText: a ContentName asks for its name while it is made from
                // the text, and the name belongs to the place set last.
                ContentNames::SetPlace(_file, node.Line(), _record);
                if (wantText()) type.SetText(value, node.Text());
                return;
            case ValueKind::Record:
                // A call can't be judged yet, as its target may not be built. Its address is kept
                // until ResolveOwnReferences, so it mustn't move before that.
                if (type.CppType() == typeid(DesignerCall)) _calls.emplace_back(static_cast<const DesignerCall*>(value), node.Line());
                return ReadFields(*type.Object(), value, node);
            case ValueKind::Optional:
                if (node.IsEmpty()) return type.Reset(value);
                return ReadValue(*type.Element(), type.Emplace(value), node);
            case ValueKind::List: {
                if (node.IsEmpty()) return type.Clear(value);
                if (const auto keys = AssetNeeds::KeysOfFolders(type, node)) {
                    type.Clear(value);
                    for (const std::string& key : *keys) ReadValue(*type.Element(), type.Add(value), ContentNode(key, node.Line()));
                    return;
                }
                if (node.GetKind() != ContentNode::Kind::List) return Mistake(node, "expected a list, one \"- \" a line");
                const std::size_t count = node.Items().size();
                // A list of fixed size can't grow: with room for 3 and 2 items given, the third
                // keeps its value; 4 items are a mistake and none is read.
                if (!type.HasFixedSize()) {
                    type.Clear(value);
                    for (std::size_t i = 0; i < count; ++i) type.Add(value);
                } else if (count > type.Size(value)) return Mistake(node, Format("this list holds {0} at most", type.Size(value)));
                // Only now, since a growing list moves its elements.
                for (std::size_t i = 0; i < count; ++i) ReadValue(*type.Element(), type.At(value, i), node.Items()[i]);
                return;
            }
            case ValueKind::Map: {
                type.Clear(value);
                if (node.IsEmpty()) return;
                if (node.GetKind() != ContentNode::Kind::Map) return Mistake(node, "expected \"name: value\" lines");
                std::vector<std::pair<std::string, const ContentNode*>> entries;  // of families first
                if (const ContentNode* like = node.Find("like"))
                    for (const ContentNode& name : like->OneOrMore()) {
                        const ContentNode* family = ContentStyle::Find(_families, name.Text()).Fields;
                        if (!family) Mistake(name, "there is no family \"" + name.Text() + "\"");
                        else
                            for (const auto& [key, item] : family->Entries()) entries.emplace_back(key, &item);
                    }
                for (const auto& [name, item] : node.Entries())
                    if (name != "like") entries.emplace_back(name, &item);
                // Keys first, elements later: adding a key might move elements whose address is
                // already noted for a reference or a call.
                std::vector<std::pair<std::shared_ptr<void>, const ContentNode*>> keys;
                for (const auto& [name, entry] : entries) {
                    const ContentNode& item = *entry;
                    auto key = type.Key()->New();
                    // ReadValue returns nothing, so a failed key shows by the mistakes having
                    // grown in number. Its message is taken back and replaced by one that speaks
                    // of the key, and the entry is left out.
                    const std::size_t before = _mistakes.size();
                    ReadValue(*type.Key(), key.get(), ContentNode(name, item.Line()));
                    if (_mistakes.size() == before) {
                        type.AddKey(value, key.get());
                        keys.emplace_back(std::move(key), &item);
                    } else {
                        _mistakes.resize(before);
                        Mistake(item, "\"" + name + "\" is no " + type.Key()->Name());
                    }
                }
                // The keys are there by now, and AddKey has to give the element that belongs to
                // one. A name in both a family and the map is read twice, the map's own value
                // last.
                for (const auto& [key, item] : keys) ReadValue(*type.Element(), type.AddKey(value, key.get()), *item);
                return;
            }
            case ValueKind::Shared: {
                if (node.IsEmpty()) {
                    type.SetShared(value, nullptr);
                    return;
                }
                if (Type::Find(typeid(SharedObject)) && type.Object()->Is(Type::Of<SharedObject>()))
                    type.SetShared(value, ReadShared(*type.Object(), node));
                else ReadFields(*type.Object(), type.EmplaceShared(value), node);
                return;
            }
            case ValueKind::Ref:
                // What is named may be built later, so the name waits in _references with its
                // object, file and line.
                if (node.IsEmpty()) type.SetReferable(value, nullptr);
                else if (wantText()) _references.push_back({&type, value, _current, node.Text(), _file, node.Line()});
                return;
            case ValueKind::Asset: {
                if (node.IsEmpty()) {
                    type.SetAsset(value, nullptr);
                    return;
                }
                std::shared_ptr<const AssetObject> asset;
                if (node.GetKind() == ContentNode::Kind::Map) {
                    // Written in place: an asset that only this one uses.
                    if (type.Object()) asset = std::dynamic_pointer_cast<const AssetObject>(ReadShared(*type.Object(), node));
                    else return Mistake(node, "this kind of asset can only be named by its key");
                } else if (wantText()) asset = AssetStore::Load(*type.AssetType(), node.Text());
                if (!type.SetAsset(value, asset)) Mistake(node, "\"" + node.Text() + "\" is an asset of another kind than " + type.Name());
                return;
            }
        }
    } catch (const Error& error) {
        Mistake(node, error.what());
    }
}

// --- objects ---

void ContentReader::AddScene(const ContentNode& file) {
    // AddChildren only queues, so families may stand below the objects that use them.
    for (const auto& [name, node] : file.Entries()) {
        if (name == "objects") AddChildren(node, nullptr, false);
        else if (name == "families") SetFamilies(&node);
        else Mistake(node, "a scene has \"objects\" and \"families\", not \"" + name + "\"");
    }
}

void ContentReader::AddObject(const std::string& name, const ContentNode& node) { _pending.push_back({name, &node, nullptr}); }

// The children go on a stack. A, B, C are turned round to C, B, A, so that BuildNext, which takes
// the last, gets A first; A's own children then land on top and come before B. Only the part from
// first on is turned, as others may be waiting below. Items of a list may share a name, so they
// aren't matched with existing children.
void ContentReader::AddChildren(const ContentNode& children, Object* parent, bool isCopy) {
    static const std::string unnamed = "Object";
    const auto first = static_cast<std::ptrdiff_t>(_pending.size());
    for (const auto& [name, child] : children.Entries()) {
        // Below a template's copy a name stands for the child that is there already.
        const auto existing = parent && !child.Find("template") ? parent->ChildByName(name) : Ref<Object>();
        if (!existing && isCopy && child.Entries().size() == 1 && child.Find("children")) CheckNewGroup(child, name, *parent);
        _pending.push_back({name, &child, parent, existing.Get()});
    }
    // As a list where names repeat.
    for (const ContentNode& child : children.Items()) {
        const ContentNode* name = child.Find("name");
        _pending.push_back({name ? name->Text() : unnamed, &child, parent});
    }
    std::reverse(_pending.begin() + first, _pending.end());
    if (children.GetKind() == ContentNode::Kind::Text) Mistake(children, "expected objects");
}

static Ref<Object> FindDeeper(const Object& place, const std::string& name) {
    if (auto found = place.ChildByName(name)) return found;
    for (const auto& child : place.Children())
        if (auto found = FindDeeper(*child, name)) return found;
    return {};
}

// A group of things that the template lacks is fine, unless it was meant for one that moved or is called otherwise.
void ContentReader::CheckNewGroup(const ContentNode& node, const std::string& name, const Object& parent) {
    std::vector<std::string> names;
    for (const auto& child : parent.Children()) names.push_back(child->Name());
    const auto elsewhere = FindDeeper(parent, name);
    // For a new "Bulb" below "Lamp", where the template has it in Lamp's child "Shade", the
    // message ends with: it is in "Shade". If nothing is found and no name is suggested, meant is
    // empty and the group is taken as new.
    const std::string meant = elsewhere ? "; it is in \"" + elsewhere->Parent()->Name() + "\"" : DidYouMean(name, names);
    if (!meant.empty()) Mistake(node, "the template's \"" + parent.Name() + "\" has no child \"" + name + "\"" + meant);
}

bool ContentReader::BuildNext() {
    if (_pending.empty()) return false;
    // A copy, since Build pushes children onto _pending, which may move its elements.
    const Pending next = _pending.back();
    _pending.pop_back();
    Build(next);
    return true;
}

// If the template can't be loaded or built, an empty object takes its place, so that the rest of
// the node is still read and its mistakes are noted.
Object* ContentReader::NewObject(const Pending& pending) {
    if (const ContentNode* key = pending.Node->Find("template")) {
        try {
            ContentNames::Define(PlacedTemplates, key->Text());
            Object* copy = LoadAsset<Template>(key->Text())->BuildDormant(pending.Parent, _references);
            copy->SetName(std::string(pending.Name));
            return copy;
        } catch (const Error& error) {
            Mistake(*key, error.what());
        }
    }
    Object* object = Lifecycle::NewDormantObject(std::string(pending.Name), pending.Parent);
    if (pending.Parent) object->SetLayer(pending.Parent->Layer());
    return object;
}

void ContentReader::Build(const Pending& pending) {
    const ContentNode& node = *pending.Node;
    Object* object = pending.Existing ? pending.Existing : NewObject(pending);
    // Existing ones have a parent, so a root is noted once, when it is made. Resolving the
    // references starts from these.
    if (!object->Parent()) _roots.push_back(object);
    _current = object;
    ContentNames::Define(ObjectNames, object->Name());
    if (!node.IsEmpty() && node.GetKind() != ContentNode::Kind::Map)
        return Mistake(node, "\"" + object->Name() + "\" wants its components and properties, one a line");
    for (const auto& [name, value] : node.Entries()) {
        if (name == "template" || name == "name" || name == "children") continue;
        // The case of the first letter decides. islower must not get a negative char, hence the
        // cast; an empty name gives the null character here and goes to ReadComponent.
        if (std::islower(static_cast<unsigned char>(name[0]))) ReadProperty(*object, name, value);
        else ReadComponent(*object, name, value);
    }
    // Queued last, so this object has its components before its children are built. Below a
    // template's copy, or a part of one, the names may mean children that exist.
    if (const ContentNode* children = node.Find("children")) AddChildren(*children, object, pending.Existing || node.Find("template"));
}

void ContentReader::ReadProperty(Object& object, const std::string& name, const ContentNode& node) {
    // Starts from the value it is given, so an empty number, bool or vector gives that one back.
    const auto read = [&]<class T>(T value) {
        ReadValue(ValueTypeOf<T>(), &value, node);
        return value;
    };
    if (name == "position") object.SetLocalPosition(read(object.LocalPosition()));
    else if (name == "rotation") object.SetLocalRotation(read(object.LocalRotation()));
    else if (name == "scale") {
        // One number scales alike in all directions.
        const bool isOne = node.Text().find(' ') == std::string::npos;
        // "scale: 2" gives 2, 2, 2. An empty node gives 1, 1, 1 and not the scale the object had.
        const float factor = isOne ? read(1.0f) : 1;
        Vector3 scale = isOne ? Vector3{factor, factor, factor} : read(object.LocalScale());
        if (!isOne && scale.Z == 0) scale.Z = 1;
        object.SetLocalScale(scale);
    } else if (name == "active") object.SetActive(read(true));
    else if (name == "tag") object.SetTag(node.Text());
    else if (name == "hidden") object.SetHidden(read(false));
    else if (name == "layer") {
        // The layer also goes to the children that a template's copy brought along; plain objects
        // built below later take it from their parent in NewObject.
        const int layer = Layers::Find(node.Text());
        if (layer < 0) Mistake(node, "there is no layer \"" + node.Text() + "\"" + DidYouMean(node.Text(), Layers::Names()));
        else object.SetLayerWithDescendants(layer);
    } else
        Mistake(node,
            "an object has no \"" + name + "\"" +
                DidYouMean(name, {"children", "position", "rotation", "scale", "active", "tag", "layer", "hidden", "template", "name"}) +
                " Components begin with a capital letter.");
}

void ContentReader::ReadComponent(Object& object, std::string_view name, const ContentNode& node) {
    // "Engine.BoxCollider 2" is the second one on the object.
    const auto number = name.find(' ');
    const std::string typeName(name.substr(0, number));
    const int wanted = number == std::string_view::npos ? 1 : std::atoi(std::string(name.substr(number + 1)).c_str());
    const Type& componentType = Type::Of<Component>();
    const Type* type = Type::FindNamed(typeName, componentType);
    if (!type || !type->IsComponent()) {
        std::vector<std::string> names;
        for (const Type* each : Type::DerivedFrom(componentType))
            names.push_back(typeName.find('.') == std::string::npos ? each->ShortName() : each->FullName());
        return Mistake(node, "there is no component \"" + typeName + "\"" + DidYouMean(typeName, names));
    }
    Component* component = nullptr;
    // Components that are there already, as from a template, are read on rather than doubled. Only
    // this very type counts, not derived ones: for "Engine.BoxCollider 2" the first match makes
    // count 1, the second 2, and that one is taken. If there are fewer, one is added.
    int count = 0;
    for (Component* existing : object.Components())
        if (&existing->GetType() == type && ++count == wanted) component = existing;
    if (!component) component = Lifecycle::AddDormant(object, *type);
    ReadFields(*type, dynamic_cast<void*>(component), node);
}

// Sets the references that FindNearby can resolve and returns the others to the caller. Calls are
// checked after that, since only then may their Target be set; one that still has none is passed
// over. Both lists are emptied, so nothing is handled twice.
std::vector<OutsideReference> ContentReader::ResolveOwnReferences() {
    std::vector<OutsideReference> outside;
    for (OutsideReference& reference : std::exchange(_references, {}))
        if (Referable* const target = reference.FindNearby(_roots)) Set(reference, target);
        else outside.push_back(std::move(reference));
    // An event would tell only when it happens.
    for (const auto& [call, line] : std::exchange(_calls, {}))
        if (const std::string problem = call->Target ? FindMistake(*call) : ""; !problem.empty())
            _mistakes.push_back(ContentError(_file, line, problem).what());
    return outside;
}

// The reference was noted with its own file and line, so its problem is kept as it comes and not
// sent through Mistake, which would put _file in front.
void ContentReader::Set(const OutsideReference& reference, Referable* target) {
    if (const std::string problem = reference.Set(target); !problem.empty()) _mistakes.push_back(problem);
}

void ContentReader::ResolveReferences() {
    const auto outside = ResolveOwnReferences();
    if (outside.empty()) return;
    // One index serves the references that are left, and without such references it isn't built.
    const ObjectIndex index(_roots);
    for (const OutsideReference& reference : outside)
        if (const std::string problem = reference.Resolve(index); !problem.empty()) _mistakes.push_back(problem);
}

}
