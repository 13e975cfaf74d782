#pragma once
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

#include <set>
#include <string>
#include <vector>

namespace Engine {
class Dropdown;
class ScrollView;
class TextField;
class Toggle;
class Type;
class UiText;
class ValueType;
struct Field;
struct Property;
}

namespace UI::Cheats::RuntimeInspector {

class ComponentInspector;
class ComponentInspectorField;

// A member of a live object, by the registry: a field, or a property with its methods.
struct MemberInfo {
    const Engine::Field* Field = nullptr;
    const Engine::Property* Property = nullptr;

    const std::string& Name() const;
    const Engine::ValueType& Value() const;
    // Copies it out of the object, and back into it; a read-only property takes nothing.
    std::shared_ptr<void> Read(void* object) const;
    void Write(void* object, const void* value) const;
};

// Shows everything about a live object, and changes it: its name and activity, and each component with its members.
class GameObjectInspector : public Engine::Component {
public:
    void InspectGameObject(Engine::Ref<Engine::Object> object);
    void ToggleGameObject(bool isActive);
    void ClearComponentInspectors();
    const std::vector<Engine::Ref<ComponentInspector>>& ComponentInspectors() const { return _componentInspectorInstances; }

    // Fields before properties, in each group the object's own type before its bases.
    static std::vector<MemberInfo> GetPublicAndSerializedMembers(const Engine::Type* type);
    // None for what can't be edited here.
    Engine::Asset<Engine::Template> GetInspectorForMemberInfo(const MemberInfo& member) const;

private:
    Engine::Ref<Engine::UiText> _name;
    Engine::Ref<Engine::Toggle> _toggle;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Ref<Engine::Object> _componentsParent;
    Engine::Asset<Engine::Template> _componentInspectorPrefab, _stringFieldPrefab, _boolFieldPrefab, _intFieldPrefab, _floatFieldPrefab,
        _vector2FieldPrefab, _vector3FieldPrefab, _enumFieldPrefab, _genericClassFieldPrefab;
    std::vector<Engine::Ref<ComponentInspector>> _componentInspectorInstances;
    Engine::Ref<Engine::Object> _go;

    REFLECTED
};

// One component, to unfold.
class ComponentInspector : public Engine::Component {
public:
    void InspectComponent(Engine::Ref<Engine::Component> component);
    void ToggleComponent(bool isEnabled);
    void ToggleExpand();
    void UpdateToggleArrows();
    std::vector<Engine::Ref<ComponentInspectorField>> Fields() const;

private:
    Engine::Ref<Engine::Object> _collapsedArrow, _expandedArrow;
    Engine::Ref<Engine::UiText> _header;
    Engine::Ref<Engine::Toggle> _toggle;
    Engine::Ref<Engine::Object> _fieldsParent;
    Engine::Ref<Engine::Component> _component;

    REFLECTED
};

// Edits one member. What is typed goes into the live object as soon as it can be read.
class ComponentInspectorField : public Engine::Component {
public:
    using TypeChain = std::set<const Engine::Type*>;  // open above it: a type isn't opened again inside itself

    ::UI::Cheats::RuntimeInspector::MemberInfo MemberInfo;

    // The owner keeps the target alive: a component, or the value of an enclosing member.
    virtual void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain);
    Engine::Ref<Engine::UiText> Label() const { return _label; }

protected:
    std::shared_ptr<void> Read() const { return MemberInfo.Read(_target); }
    void Write(const void* value) const;

    Engine::Ref<Engine::Component> _owner;
    void* _target = nullptr;

private:
    Engine::Ref<Engine::UiText> _label;

    REFLECTED
};

// Texts, whole numbers and others, each in a text field.
class ComponentInspectorStringField : public ComponentInspectorField {
public:
    void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) override;
    void SetField(std::string text);

private:
    Engine::Ref<Engine::TextField> _inputField;

    REFLECTED
};

class ComponentInspectorBoolField : public ComponentInspectorField {
public:
    void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) override;
    void ToggleField(bool isOn);

private:
    Engine::Ref<Engine::Toggle> _toggle;

    REFLECTED
};

// Two or three numbers; written once all of them can be read.
class ComponentInspectorVectorField : public ComponentInspectorField {
public:
    void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) override;
    void SetField(std::string text);

private:
    Engine::Ref<Engine::TextField> _xField, _yField, _zField;

    REFLECTED
};

class ComponentInspectorEnumField : public ComponentInspectorField {
public:
    void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) override;
    void OnDropdownValueChanged(int index);

private:
    Engine::Ref<Engine::Dropdown> _dropdown;

    REFLECTED
};

// A record, or a plain object behind the member, with members of its own.
class ComponentInspectorGenericClassField : public ComponentInspectorField {
public:
    void SetupField(
        const RuntimeInspector::MemberInfo& member, Engine::Ref<Engine::Component> owner, void* target, const TypeChain& chain) override;
    void ToggleExpand();
    void UpdateToggleArrows();

private:
    Engine::Ref<Engine::Object> _collapsedArrow, _expandedArrow;
    Engine::Ref<Engine::UiText> _typeText;
    Engine::Ref<Engine::Object> _fieldsParent;

    REFLECTED
};

}
