/*
 * Carries out the calls a scene file lists for an event, through reflection: each finds its
 * operation by name on the target, gets an argument of the wanted type and is then made. MakeCalls
 * finishes one call before it prepares the next, so an error stops the rest but leaves the earlier
 * ones done. FindMistake runs the same preparation without the call.
 */
#include "engine/object/DesignerEvent.h"

#include "engine/object/Format.h"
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

// Argument points into Own or at the event's value and must not outlive it; it stays null for an
// operation that takes nothing.
struct PreparedCall {
    void* Object = nullptr;
    const Operation* Operation = nullptr;
    const void* Argument = nullptr;
    std::shared_ptr<void> Own;
};

// The first component that has the operation, then the object itself.
PreparedCall Find(Referable& target, std::string_view name) {
    // "View.Close" gives the type "View" and the operation "Close"; without a dot the type stays
    // empty and fits every type.
    const auto dot = name.find('.');
    const std::string_view typeName = dot == std::string_view::npos ? std::string_view() : name.substr(0, dot);
    const std::string_view operationName = dot == std::string_view::npos ? name : name.substr(dot + 1);
    std::vector<std::string> others;
    PreparedCall found;
    const auto findIn = [&](const Type& type, void* object) {
        // Goes from the given type up through its bases, so the prefix may also name a base, and
        // the most derived match wins.
        for (const Type* base = &type; base && !found.Operation; base = base->Base()) {
            if (!typeName.empty() && base->ShortName() != typeName) continue;
            for (const Operation& operation : base->OwnOperations()) others.push_back(operation.Name);
            if (const Operation* operation = base->FindOperation(operationName)) found = {object, operation, nullptr, nullptr};
        }
    };
    if (auto* component = dynamic_cast<Component*>(&target)) findIn(component->GetType(), dynamic_cast<void*>(component));
    else {
        auto& object = dynamic_cast<Object&>(target);
        for (Component* each : object.Components())
            if (!found.Operation) findIn(each->GetType(), dynamic_cast<void*>(each));
        if (!found.Operation) findIn(Type::Of<Object>(), &object);
    }
    if (!found.Operation)
        throw ArgumentError("the event's target has no operation \"" + std::string(name) + "\"" + DidYouMean(operationName, others));
    return found;
}

// The whole text must be a number: "12px" stops at the p and throws, as do empty text and leading
// blanks.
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

PreparedCall Prepare(const DesignerCall& call, const DesignerValue& value) {
    PreparedCall prepared = Find(*call.Target, call.Operation);
    const ValueType* type = prepared.Operation->Argument;
    if (!type) return prepared;
    const bool hasOwn = !call.Argument.empty() || call.ArgumentObject || call.ArgumentAsset;
    // The types must be identical, since a bare pointer is passed on. An int from the event is not
    // converted for an operation that wants a float; that one gets the fresh value from New.
    if (!hasOwn && value.Type && *value.Type == type->CppType()) {
        prepared.Argument = value.Value;
        return prepared;
    }
    prepared.Own = type->New();
    prepared.Argument = prepared.Own.get();
    bool fits = true;
    // The wanted type decides which of the three is read. An object given to an operation that
    // wants a number leaves the text empty, and parsing that throws.
    if (type->Kind() == ValueKind::Ref) fits = type->SetReferable(prepared.Own.get(), call.ArgumentObject.Get());
    else if (type->Kind() == ValueKind::Asset) fits = type->SetAsset(prepared.Own.get(), call.ArgumentAsset.Pointer());
    else if (hasOwn) SetFromText(*type, prepared.Own.get(), call.Argument);
    if (!fits) throw ArgumentError("\"" + call.Operation + "\" wants a " + type->Name());
    return prepared;
}

}

void MakeCalls(const std::vector<DesignerCall>& calls, DesignerValue value) {
    for (const DesignerCall& call : calls)
        if (call.Target) {
            // Must live until the call returns, because Own may hold the argument.
            const PreparedCall prepared = Prepare(call, value);
            prepared.Operation->Call(prepared.Object, prepared.Argument);
        }
}

std::string FindMistake(const DesignerCall& call) {
    try {
        Prepare(call, {});
        return {};
    } catch (const Error& error) {
        return error.what();
    }
}

}
