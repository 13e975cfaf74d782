#include "engine/object/DesignerEvent.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"

#include <charconv>

REFLECT(Engine::DesignerCall)
    FIELD_AS(Target, "target")
    FIELD_AS(Operation, "call")
    FIELD_AS(Argument, "argument")
    FIELD_AS(ArgumentObject, "object")
    FIELD_AS(ArgumentAsset, "asset")
END

namespace Engine {

namespace {

struct FoundOperation {
    void* Object = nullptr;
    const Operation* Operation = nullptr;
};

FoundOperation Find(Referable& target, std::string_view name) {
    const auto dot = name.find('.');
    const std::string_view typeName = dot == std::string_view::npos ? std::string_view() : name.substr(0, dot);
    const std::string_view operationName = dot == std::string_view::npos ? name : name.substr(dot + 1);
    const auto findIn = [&](const Type& type, void* object) -> FoundOperation {
        for (const Type* base = &type; base; base = base->Base())
            if (typeName.empty() || base->ShortName() == typeName)
                if (const Operation* operation = base->FindOperation(operationName)) return {object, operation};
        return {};
    };
    if (auto* component = dynamic_cast<Component*>(&target)) return findIn(component->GetType(), dynamic_cast<void*>(component));
    auto& object = dynamic_cast<Object&>(target);
    for (Component* component : object.Components())
        if (auto found = findIn(component->GetType(), dynamic_cast<void*>(component)); found.Operation) return found;
    return findIn(Type::Of<Object>(), &object);
}

template <class T>
T ParseNumber(std::string_view text) {
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) throw ArgumentError("\"" + std::string(text) + "\" is no number");
    return number;
}

void SetFromText(const ValueType& type, void* value, std::string_view text) {
    switch (type.Kind()) {
    case ValueKind::Bool: return type.SetInteger(value, text == "true" || text == "yes" || text == "1");
    case ValueKind::Int32:
    case ValueKind::Int64: return type.SetInteger(value, ParseNumber<long long>(text));
    case ValueKind::Float:
    case ValueKind::Double: return type.SetNumber(value, ParseNumber<double>(text));
    default: return type.SetText(value, text);
    }
}

void MakeCall(const DesignerCall& call, const DesignerValue& value) {
    const auto [object, operation] = Find(*call.Target, call.Operation);
    if (!operation) throw ArgumentError("there is no operation \"" + call.Operation + "\" on the event's target");
    const ValueType* type = operation->Argument;
    if (!type) return operation->Call(object, nullptr);
    const bool hasOwn = !call.Argument.empty() || call.ArgumentObject || call.ArgumentAsset;
    if (!hasOwn && value.Type && *value.Type == type->CppType()) return operation->Call(object, value.Value);
    const auto argument = type->New();
    if (type->Kind() == ValueKind::Ref) {
        if (!type->SetReferable(argument.get(), call.ArgumentObject.Get()))
            throw ArgumentError("\"" + call.Operation + "\" wants a " + type->Name());
    } else if (type->Kind() == ValueKind::Asset) {
        if (!type->SetAsset(argument.get(), call.ArgumentAsset.Pointer()))
            throw ArgumentError("\"" + call.Operation + "\" wants a " + type->Name());
    } else if (hasOwn) {
        SetFromText(*type, argument.get(), call.Argument);
    }
    operation->Call(object, argument.get());
}

}

void MakeCalls(const std::vector<DesignerCall>& calls, DesignerValue value) {
    for (const DesignerCall& call : calls)
        if (call.Target) MakeCall(call, value);
}

}
