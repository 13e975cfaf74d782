/*
 * Builds an editor panel for a live object out of the type registry. InspectGameObject makes one
 * section per component, each section passes its type to AddFields, and that makes one row per
 * member from the template that fits the member's kind. A row for a record or a shared object
 * calls AddFields again for the members inside, so the panel nests as the data does. Each row
 * copies its value out when it is set up, and writes a fresh value back when the user edits it;
 * later changes in the object don't reach the rows by themselves.
 */
#include "game/ui/framework/consoles/GameObjectInspector.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "game/ui/framework/consoles/HierarchyViewer.h"

REFLECT(UI::Cheats::RuntimeInspector::GameObjectInspector, Engine::Component)
    FIELD(_name)
    FIELD(_toggle)
    FIELD(_scrollRect)
    FIELD(_componentsParent)
    FIELD(_componentInspectorPrefab)
    FIELD(_stringFieldPrefab)
    FIELD(_boolFieldPrefab)
    FIELD(_intFieldPrefab)
    FIELD(_floatFieldPrefab)
    FIELD(_vector2FieldPrefab)
    FIELD(_vector3FieldPrefab)
    FIELD(_enumFieldPrefab)
    FIELD(_genericClassFieldPrefab)
    OPERATION(ToggleGameObject)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspector, Engine::Component)
    FIELD(_collapsedArrow)
    FIELD(_expandedArrow)
    FIELD(_header)
    FIELD(_toggle)
    FIELD(_fieldsParent)
    OPERATION(ToggleComponent)
    OPERATION(ToggleExpand)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorField, Engine::Component)
    FIELD(_label)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorStringField, UI::Cheats::RuntimeInspector::ComponentInspectorField)
    FIELD(_inputField)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorBoolField, UI::Cheats::RuntimeInspector::ComponentInspectorField)
    FIELD(_toggle)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorVectorField, UI::Cheats::RuntimeInspector::ComponentInspectorField)
    FIELD(_xField)
    FIELD(_yField)
    FIELD(_zField)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorEnumField, UI::Cheats::RuntimeInspector::ComponentInspectorField)
    FIELD(_dropdown)
END
REFLECT(UI::Cheats::RuntimeInspector::ComponentInspectorGenericClassField, UI::Cheats::RuntimeInspector::ComponentInspectorField)
    FIELD(_collapsedArrow)
    FIELD(_expandedArrow)
    FIELD(_typeText)
    FIELD(_fieldsParent)
    OPERATION(ToggleExpand)
END

namespace UI::Cheats::RuntimeInspector {

using Engine::ValueKind;

// --- members ---

const std::string& MemberInfo::Name() const { return Field ? Field->Name : Property->Name; }
// Exactly one of Field and Property has to be set; without a field, the property is used
// unchecked.
const Engine::ValueType& MemberInfo::Value() const { return Field ? *Field->Value : *Property->Value; }

// The result is a copy in storage of its own: changing it doesn't touch the object until it is
// passed to Write.
std::shared_ptr<void> MemberInfo::Read(void* object) const {
    auto value = Value().New();
    if (Field) Value().Assign(value.get(), Field->AddressIn(object));
    else Property->Get(object, value.get());
    return value;
}

void MemberInfo::Write(void* object, const void* value) const {
    // A field is assigned in place, while a property goes through its setter, and is left alone
    // when it has none.
    if (Field) Value().Assign(Field->Address(object), value);
    else if (Property->Set) Property->Set(object, value);
}

// For a type B based on A, the order is B's fields, A's fields, B's properties, A's properties.
// The result points to the registry's own entries and doesn't copy them.
std::vector<MemberInfo> GameObjectInspector::GetPublicAndSerializedMembers(const Engine::Type* type) {
    std::vector<MemberInfo> members;
    for (const Engine::Type* level = type; level; level = level->Base())
        for (const Engine::Field& field : level->OwnFields()) members.push_back({&field, nullptr});
    for (const Engine::Type* level = type; level; level = level->Base())
        for (const Engine::Property& property : level->OwnProperties()) members.push_back({nullptr, &property});
    return members;
}

// Chooses by the kind of the value, and for formatted values by the exact C++ type, as only the
// two vectors have an editor. An empty result makes AddFields skip the member.
Engine::Asset<Engine::Template> GameObjectInspector::GetInspectorForMemberInfo(const MemberInfo& member) const {
    const Engine::ValueType& value = member.Value();
    switch (value.Kind()) {
        case ValueKind::Text: return _stringFieldPrefab;
        case ValueKind::Bool: return _boolFieldPrefab;
        case ValueKind::Int32: return _intFieldPrefab;
        case ValueKind::Float:
        case ValueKind::Double: return _floatFieldPrefab;
        case ValueKind::Enum: return _enumFieldPrefab;
        case ValueKind::Formatted:
            if (value.CppType() == typeid(Engine::Vector2)) return _vector2FieldPrefab;
            if (value.CppType() == typeid(Engine::Vector3)) return _vector3FieldPrefab;
            return {};
        case ValueKind::Record:
        case ValueKind::Shared: return _genericClassFieldPrefab;
        default: return {};
    }
}

// Makes the rows for all members of a type below the parent. The owner is the component that
// everything belongs to, and the target the place where the members lie; the two differ inside
// nested values. The chain holds the types already open on the way down.
static std::vector<Engine::Ref<ComponentInspectorField>> AddFields(const Engine::Type* type, Engine::Ref<Engine::Component> owner,
    void* target, Engine::Ref<Engine::Object> parent, const ComponentInspectorField::TypeChain& chain) {
    std::vector<Engine::Ref<ComponentInspectorField>> fields;
    const auto viewer = HierarchyViewer::Instance;
    // The templates belong to the viewer's inspector, so without a viewer there are no rows at
    // all.
    const auto inspector = viewer ? viewer->GameObjectInspector() : nullptr;
    if (!inspector) return fields;
    for (const MemberInfo& member : GameObjectInspector::GetPublicAndSerializedMembers(type)) {
        const auto editor = inspector->GetInspectorForMemberInfo(member);
        if (!editor) continue;
        const auto field = Engine::Instantiate(editor, parent)->Get<ComponentInspectorField>();
        field->Owner().SetActive(true);
        field->SetupField(member, owner, target, chain);
        // A row for a nested value destroys itself during SetupField when it has nothing to show,
        // and must not be handed on.
        if (!field->Owner().IsMarked()) fields.push_back(field);
    }
    return fields;
}

// --- the panel ---

void GameObjectInspector::ClearComponentInspectors() {
    // The list is emptied before the first section is destroyed, so it doesn't hold sections that
    // are on their way out. Some may be gone already, hence the check.
    for (const auto& section : std::exchange(_componentInspectorInstances, {}))
        if (section) section->Owner().Destroy();
}

// Takes a valid object, and replaces whatever was shown before.
void GameObjectInspector::InspectGameObject(Engine::Ref<Engine::Object> object) {
    ClearComponentInspectors();
    _go = object;
    _name->SetText(object->Name());
    // Set without an event, as filling in the panel isn't an edit of the object.
    if (_toggle) _toggle->SetIsOnWithoutEvent(object->IsActive());
    for (Engine::Component* component : object->Components()) {
        const auto section = Engine::Instantiate(_componentInspectorPrefab, _componentsParent)->Get<ComponentInspector>();
        section->Owner().SetActive(true);
        section->InspectComponent(component);
        _componentInspectorInstances.push_back(section);
    }
    if (_scrollRect) _scrollRect->SetVerticalPosition(1);
    // The panel appears last, when its sections are complete.
    Owner().SetActive(true);
}

void GameObjectInspector::ToggleGameObject(bool isActive) {
    // Nothing may have been inspected yet, so _go can be empty.
    if (_go) _go->SetActive(isActive);
}

// --- a component ---

static bool IsGameScript(const Engine::Type& type) { return !type.FullName().starts_with("Engine."); }

void ComponentInspector::InspectComponent(Engine::Ref<Engine::Component> component) {
    _component = component;
    // The type of the actual component, not the declared base, so that the members of the derived
    // class are listed.
    const Engine::Type& type = Engine::Type::Of(*component);
    _header->SetText(type.ShortName());
    if (_toggle) {
        // Components whose full type name starts with "Engine." can't be switched here, and show
        // no toggle.
        _toggle->Owner().SetActive(IsGameScript(type));
        _toggle->SetIsOnWithoutEvent(component->IsEnabled());
    }
    // The chain starts with the component's own type: a member that leads to an object of exactly
    // this type isn't unfolded.
    AddFields(&type, component, component.Get(), _fieldsParent, {&type});
    UpdateToggleArrows();
}

void ComponentInspector::ToggleComponent(bool isEnabled) {
    // Holds to the same rule as the toggle's visibility, however the call comes in.
    if (_component && IsGameScript(Engine::Type::Of(*_component))) _component->SetEnabled(isEnabled);
}

static void ShowArrows(
    const Engine::Ref<Engine::Object>& fields, const Engine::Ref<Engine::Object>& collapsed, const Engine::Ref<Engine::Object>& expanded) {
    // The fold has no flag of its own: it is read from whether the parent of the rows is active.
    // Without rows both arrows are hidden.
    const bool hasFields = fields->ChildCount() > 0;
    if (collapsed) collapsed->SetActive(hasFields && !fields->IsActive());
    if (expanded) expanded->SetActive(hasFields && fields->IsActive());
}

void ComponentInspector::UpdateToggleArrows() { ShowArrows(_fieldsParent, _collapsedArrow, _expandedArrow); }
void ComponentInspector::ToggleExpand() {
    _fieldsParent->SetActive(!_fieldsParent->IsActive());
    // Has to follow the switch, because the arrows are chosen by the new state.
    UpdateToggleArrows();
}

std::vector<Engine::Ref<ComponentInspectorField>> ComponentInspector::Fields() const {
    return _fieldsParent->FindAllBelow<ComponentInspectorField>(true);
}

// --- editors ---

void ComponentInspectorField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain&) {
    // The derived editors call this before anything else, since Read and Write depend on the
    // member and target stored here.
    MemberInfo = member;
    _owner = owner;
    _target = target;
    if (_label) _label->SetText(member.Name());
}

void ComponentInspectorField::Write(const void* value) const {
    // The target is a bare pointer that can't tell whether its object still exists; the owner can,
    // so without it the edit is dropped.
    if (_owner) MemberInfo.Write(_target, value);
}

// One editor for three groups of kinds: text as it is, whole numbers in plain digits, and the rest
// as decimal numbers with up to six places in the device's culture, which is also how SetField
// reads them back.
void ComponentInspectorStringField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) {
    ComponentInspectorField::SetupField(member, owner, target, chain);
    const Engine::ValueType& type = member.Value();
    const auto value = Read();
    if (type.Kind() == ValueKind::Text) _inputField->SetTextWithoutEvent(type.Text(value.get()));
    else if (type.Kind() == ValueKind::Int32) _inputField->SetTextWithoutEvent(std::to_string(type.Integer(value.get())));
    else _inputField->SetTextWithoutEvent(Engine::FormatNumber(type.Number(value.get()), "0.######", Engine::Culture::Device()));
    _inputField->EditEnded.AddOnce(Engine::Bind<&ComponentInspectorStringField::SetField>(this));
}

// In the writer's own culture, such as "1,250.5" or "1.250,5"; none when it is no number.
static std::optional<double> ReadNumber(std::string text) {
    // Where the sign is a point, "1,250.5" loses its comma and becomes "1250.5". Where it is a
    // comma, "1.250,5" first becomes "1250,5" and then "1250.5".
    const std::string& sign = Engine::Culture::Device().DecimalSign();
    if (sign == ".") std::erase(text, ',');
    else if (text.find(sign) != text.npos) {
        // The grouping points must go before the sign is replaced, or the new decimal point would
        // be erased with them. A text without the sign keeps its points, so "1.5" is still read as
        // 1.5 in a culture that writes a comma.
        std::erase(text, '.');
        text.replace(text.find(sign), sign.size(), ".");
    }
    const auto number = Engine::ParseNumber(text);
    // Infinity and NaN count as unreadable, so they never reach the object.
    return number && std::isfinite(*number) ? number : std::nullopt;
}

// Fills a fresh value of the member's type and writes it at the end. Text that can't be read
// returns before that, so the object keeps its old value, and the typed text stays in the field.
void ComponentInspectorStringField::SetField(std::string text) {
    const Engine::ValueType& type = MemberInfo.Value();
    const auto value = type.New();
    if (type.Kind() == ValueKind::Text) type.SetText(value.get(), text);
    else if (type.Kind() == ValueKind::Int32) {
        // Whole numbers don't pass through ReadNumber, so no grouping signs are taken out first.
        const auto number = Engine::ParseInt(text);
        if (!number) return;
        type.SetInteger(value.get(), *number);
    } else {
        const auto number = ReadNumber(text);
        if (!number) return;
        type.SetNumber(value.get(), *number);
    }
    Write(value.get());
}

void ComponentInspectorBoolField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) {
    ComponentInspectorField::SetupField(member, owner, target, chain);
    // The copy made by Read lives until this call has returned, so the bool can be taken straight
    // out of it.
    _toggle->SetIsOnWithoutEvent(*static_cast<const bool*>(Read().get()));
    _toggle->Changed.AddOnce(Engine::Bind<&ComponentInspectorBoolField::ToggleField>(this));
}

void ComponentInspectorBoolField::ToggleField(bool isOn) { Write(&isOn); }

void ComponentInspectorVectorField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) {
    ComponentInspectorField::SetupField(member, owner, target, chain);
    // The order matches the floats in the value, which is read as an array: x, y, z.
    const Engine::Ref<Engine::TextField> inputs[] = {_xField, _yField, _zField};
    const auto value = Read();
    // Runs twice for a Vector2 and three times for a Vector3. The z field isn't touched for a
    // Vector2, so its template can do without one.
    for (std::size_t i = 0; i < member.Value().Components().size(); ++i) {
        inputs[i]->SetTextWithoutEvent(
            Engine::FormatNumber(static_cast<const float*>(value.get())[i], "0.######", Engine::Culture::Device()));
        inputs[i]->EditEnded.AddOnce(Engine::Bind<&ComponentInspectorVectorField::SetField>(this));
    }
}

// Each of the inputs reports here, and the text it sends is ignored: all components are read
// again, because the vector is written as a whole.
void ComponentInspectorVectorField::SetField(std::string) {
    const Engine::Ref<Engine::TextField> inputs[] = {_xField, _yField, _zField};
    const auto value = MemberInfo.Value().New();
    for (std::size_t i = 0; i < MemberInfo.Value().Components().size(); ++i) {
        const auto number = ReadNumber(inputs[i]->Text());
        // With "1" in x and "abc" in y, it ends here and even the valid x isn't written.
        if (!number) return;
        static_cast<float*>(value.get())[i] = static_cast<float>(*number);
    }
    Write(value.get());
}

// In the order of their values.
static std::vector<Engine::EnumType::Member> SortedMembers(const Engine::EnumType& type) {
    auto members = type.Members();
    std::stable_sort(members.begin(), members.end(), [](const auto& a, const auto& b) { return a.Value < b.Value; });
    return members;
}

void ComponentInspectorEnumField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) {
    ComponentInspectorField::SetupField(member, owner, target, chain);
    // Values 5, 1 and 3 are listed as 1, 3, 5, so a member holding 3 selects place 1. The place in
    // the dropdown is therefore not the enum's value.
    const auto members = SortedMembers(*member.Value().Enum());
    std::vector<std::string> names;
    for (const auto& one : members) names.push_back(one.Name);
    const long long value = member.Value().Integer(Read().get());
    const auto place = std::find_if(members.begin(), members.end(), [&](const auto& one) { return one.Value == value; });
    _dropdown->SetOptions(std::move(names));
    // A value that no member has, such as a combination of flags, shows the first entry. The
    // object keeps its value until the user picks something.
    _dropdown->SetValueWithoutEvent(place == members.end() ? 0 : static_cast<int>(place - members.begin()));
    _dropdown->Changed.AddOnce(Engine::Bind<&ComponentInspectorEnumField::OnDropdownValueChanged>(this));
}

void ComponentInspectorEnumField::OnDropdownValueChanged(int index) {
    const auto value = MemberInfo.Value().New();
    // Goes back by name, since the index only counts places in the sorted list. An index outside
    // the options throws.
    MemberInfo.Value().SetText(value.get(), _dropdown->Options().at(static_cast<std::size_t>(index)));
    Write(value.get());
}

// Opens the value behind the member and adds rows for what it contains. These write straight into
// that value, so this row itself writes nothing.
void ComponentInspectorGenericClassField::SetupField(
    const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) {
    ComponentInspectorField::SetupField(member, owner, target, chain);
    const Engine::ValueType& value = member.Value();
    // Records lie inside their owner, so that edits reach it. Those of a property are copies, and not shown.
    void* const place = member.Field ? member.Field->Address(target) : nullptr;
    // A record's members lie at the field's own address, while a shared value leads to a separate
    // object. A property has no address here, and leaves both this and the type null.
    void* const inside = !place ? nullptr : value.Kind() == ValueKind::Record ? place : value.SharedTarget(place);
    const Engine::Type* const type = !inside ? nullptr : value.Kind() == ValueKind::Record ? value.Object() : value.SharedTargetType(place);
    if (_typeText && type) _typeText->SetText(type->ShortName());
    // Stops endless nesting. If A holds a B that holds an A, B opens with A and B in its chain,
    // and the inner A is refused, gets no rows and removes itself.
    if (type && !chain.contains(type)) {
        // A copy for each path, so two neighbouring members of the same type can both be opened.
        TypeChain deeper = chain;
        deeper.insert(type);
        // The component stays the owner at every depth, while the target moves on to the nested
        // value.
        AddFields(type, owner, inside, _fieldsParent, deeper);
    }
    UpdateToggleArrows();
    // Covers empty values, properties, repeated types and types without editable members alike.
    // AddFields checks for this mark right after the setup.
    if (_fieldsParent->ChildCount() == 0) Owner().Destroy();
}

void ComponentInspectorGenericClassField::UpdateToggleArrows() { ShowArrows(_fieldsParent, _collapsedArrow, _expandedArrow); }
// Only shows or hides the rows; they were all made during SetupField, so unfolding reads nothing
// anew.
void ComponentInspectorGenericClassField::ToggleExpand() {
    _fieldsParent->SetActive(!_fieldsParent->IsActive());
    UpdateToggleArrows();
}

}
