/*
 * Turns described C++ objects and free-form Values into JSON text and back. Writing walks the type
 * description and the memory side by side and appends to a JsonWriter. Reading builds no document
 * in between: the parser's events go to a Reader, which keeps a stack of open containers and the
 * place where the next value belongs, and stores the value there at once. Cloud values have a
 * reader of their own, which collects each container's content and turns it into a Value when the
 * container closes. Both readers limit the nesting and raise FormatError for broken text.
 */
#include "engine/store/Json.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/store/JsonWriter.h"
#include "engine/store/Value.h"

#include <nlohmann/json.hpp>

#include <charconv>
#include <map>

namespace Engine {

namespace {

// Compared with the number of containers already open, so 101 may be open at once and the next one
// raises the error. Skipped containers count too.
constexpr std::size_t DeepestNesting = 100;

// --- writing ---

void Write(JsonWriter& json, const ValueType& type, const void* value);

// The separator doubles as the opening brace: the first field writes '{', the later ones ','. Two
// fields A and B give {"A":1,"B":2}. Without fields the brace is still missing after the loop and
// is added there, which gives {}.
void WriteFields(JsonWriter& json, const Type& type, const void* object) {
    char separator = '{';
    for (const Field* field : type.Fields()) {
        json.Text += separator;
        separator = ',';
        json.String(field->Name);
        json.Text += ':';
        Write(json, *field->Value, field->AddressIn(object));
    }
    if (separator == '{') json.Text += '{';
    json.Text += '}';
}

void Write(JsonWriter& json, const ValueType& type, const void* constValue) {
    void* value = const_cast<void*>(constValue);
    switch (type.Kind()) {
        case ValueKind::Bool: return json.Bool(type.Integer(value) != 0);
        case ValueKind::Int32:
        case ValueKind::Int64:
        case ValueKind::Enum: return json.Integer(type.Integer(value));
        case ValueKind::Float: return json.Float(static_cast<float>(type.Number(value)));
        case ValueKind::Double: return json.Double(type.Number(value));
        case ValueKind::Text: return json.String(type.Text(value));
        case ValueKind::Formatted: {
            const auto components = type.Components();
            // Three forms: a plain text when the type names neither components nor a member for
            // its text; else an object with the text member first, if there is one, and then the
            // components.
            if (components.empty() && !type.JsonMember()) return json.String(type.Text(value));
            json.Text += '{';
            if (type.JsonMember()) {
                json.String(type.JsonMember());
                json.Text += ':';
                json.String(type.Text(value));
            }
            for (std::size_t i = 0; i < components.size(); ++i) {
                if (i > 0) json.Text += ',';
                json.String(components[i]);
                json.Text += ':';
                // The value is taken as a row of floats, so such a type must begin with its
                // components, in the order of Components(). Reader relies on the same layout.
                json.Float(static_cast<const float*>(value)[i]);
            }
            json.Text += '}';
            return;
        }
        case ValueKind::Record: return WriteFields(json, *type.Object(), value);
        case ValueKind::Optional:
            if (const void* inside = type.Inside(value)) Write(json, *type.Element(), inside);
            else json.Null();
            return;
        case ValueKind::List: {
            char separator = '[';
            type.ForEach(value, [&](const void*, void* element) {
                json.Text += separator;
                separator = ',';
                Write(json, *type.Element(), element);
            });
            if (separator == '[') json.Text += '[';
            json.Text += ']';
            return;
        }
        case ValueKind::Map: {
            char separator = '{';
            type.ForEach(value, [&](const void* key, void* element) {
                json.Text += separator;
                separator = ',';
                const ValueKind kind = type.Key()->Kind();
                // JSON keys are texts, so integer keys are written as digits: 7 becomes "7". Other
                // keys, enums among them, use their Text. SetKey is the way back.
                json.String(kind == ValueKind::Int32 || kind == ValueKind::Int64
                        ? ToText(static_cast<std::int64_t>(type.Key()->Integer(key)))
                        : type.Key()->Text(key));
                json.Text += ':';
                Write(json, *type.Element(), element);
            });
            if (separator == '{') json.Text += '{';
            json.Text += '}';
            return;
        }
        case ValueKind::Shared: {
            const void* target = type.SharedTarget(value);
            // The target's own type decides which fields are written, not the one declared for the
            // pointer.
            if (target) WriteFields(json, *type.SharedTargetType(value), target);
            else json.Null();
            return;
        }
        // Such a value deep inside an object stops the whole writing; the text made so far is lost
        // with the exception.
        case ValueKind::Ref:
        case ValueKind::Asset: throw InvalidOperationError(type.Name() + " has no JSON form");
    }
}

// --- reading ---

// Takes the parser's events straight into the fields.
class Reader : public nlohmann::json_sax<nlohmann::json> {
public:
    // A root described by a ValueType is simply the first "next place", so it may be a single
    // value, a list or an object. A root described by a Type waits in _rootType and accepts an
    // object alone.
    Reader(const ValueType& type, void* value, JsonReport* report) : _report(report) { _next = {&type, value}; }
    Reader(const Type& type, void* object, JsonReport* report) : _report(report), _rootType(&type), _rootObject(object) {}

    bool null() override {
        // Doesn't go through Unwrapped as the other values do: that would fill an empty optional,
        // where null has to empty it.
        return Take([&](const ValueType& type, void* value) {
            switch (type.Kind()) {
                case ValueKind::Optional: return type.Reset(value);
                case ValueKind::List:
                case ValueKind::Map: return type.Clear(value);
                case ValueKind::Text: return type.SetText(value, "");
                case ValueKind::Shared: type.SetShared(value, nullptr); return type.Assign(value, type.New().get());
                default: return;  // a number stays what it was
            }
        });
    }
    bool boolean(bool flag) override { return Scalar(flag ? 1 : 0, flag ? "true" : "false", true); }
    bool number_integer(number_integer_t number) override { return Scalar(number, {}, false); }
    bool number_unsigned(number_unsigned_t number) override {
        // The parser reports whole numbers without a minus sign as unsigned. One above the largest
        // int64, 9223372036854775807, would turn negative in the cast, so it goes on as a double.
        if (number > static_cast<number_unsigned_t>(std::numeric_limits<std::int64_t>::max()))
            return number_float(static_cast<double>(number), {});
        return Scalar(static_cast<std::int64_t>(number), {}, false);
    }
    bool number_float(number_float_t number, const string_t&) override {
        return Take([&](const ValueType& outer, void* outerValue) {
            const auto [type, value] = Unwrapped(outer, outerValue);
            if (type.Kind() == ValueKind::Float || type.Kind() == ValueKind::Double) return type.SetNumber(value, number);
            // A whole number written as a fraction fits an integer: 3.0 is stored as 3, while 3.5
            // raises the error. The bound lies just below the largest int64, about 9.223e18, since
            // casting a larger double is undefined.
            const bool isWhole = number == std::floor(number) && std::abs(number) < 9.2e18;
            if (!isWhole || type.Kind() > ValueKind::Int64) throw FormatError(ToText(number) + " doesn't fit " + type.Name());
            type.SetInteger(value, static_cast<long long>(number));
        });
    }
    bool string(string_t& text) override {
        return Take([&](const ValueType& outer, void* outerValue) {
            const auto [type, value] = Unwrapped(outer, outerValue);
            switch (type.Kind()) {
                case ValueKind::Text:
                case ValueKind::Enum:
                case ValueKind::Formatted: return type.SetText(value, text);
                case ValueKind::Int32:
                case ValueKind::Int64:
                    // Numbers may come as texts: "12" fits an integer field, but "12a" and ""
                    // leave the switch and end in the error below.
                    if (const auto number = Parsed<std::int64_t>(text)) return type.SetInteger(value, *number);
                    break;
                case ValueKind::Float:
                case ValueKind::Double:
                    if (const auto number = Parsed<double>(text)) return type.SetNumber(value, *number);
                    break;
                default: break;
            }
            throw FormatError("a text doesn't fit " + type.Name());
        });
    }
    // JSON text has no binary values; false would tell the parser to stop.
    bool binary(binary_t&) override { return false; }

    bool start_object(std::size_t) override {
        if (_frames.size() > DeepestNesting) throw FormatError("it is nested too deeply");
        if (_rootType) {
            // Taking _rootType away marks the root as found. From here on, values are placed by
            // _next and the frames.
            _frames.push_back({Frame::Fields, nullptr, _rootObject, std::exchange(_rootType, nullptr)});
            return true;
        }
        const auto [given, givenValue] = std::exchange(_next, {});
        // No place means an unknown key, a refused map key, a surplus element of a fixed list or
        // something inside a skipped container. Its content is still parsed, but stored nowhere.
        if (!given) return Skip();
        const auto [type, value] = Unwrapped(*given, givenValue);
        switch (type.Kind()) {
            case ValueKind::Record: _frames.push_back({Frame::Fields, nullptr, value, type.Object()}); return true;
            case ValueKind::Shared: {
                void* target = type.SharedTarget(value);
                // An object that is already there is filled in place, so fields which the text
                // doesn't mention keep their values.
                _frames.push_back({Frame::Fields, nullptr, target ? target : type.EmplaceShared(value), type.Object()});
                return true;
            }
            case ValueKind::Map: _frames.push_back({Frame::Map, &type, value, nullptr}); return true;
            case ValueKind::Formatted: {
                const auto components = type.Components();
                if (components.empty() && !type.JsonMember()) break;
                // Members that the text leaves out must not keep old values: after {"x":1}, a type
                // with the components x and y has 1 and 0.
                for (std::size_t i = 0; i < components.size(); ++i) static_cast<float*>(value)[i] = 0;
                if (type.JsonMember()) type.SetText(value, "");
                _frames.push_back({Frame::Components, &type, value, nullptr});
                return true;
            }
            default: break;
        }
        throw FormatError("an object doesn't fit " + type.Name());
    }
    bool end_object() override { return End(); }

    bool start_array(std::size_t) override {
        if (_frames.size() > DeepestNesting) throw FormatError("it is nested too deeply");
        if (_rootType) throw FormatError("a list doesn't fit " + _rootType->FullName());
        const auto [given, givenValue] = std::exchange(_next, {});
        if (!given) return Skip();
        const auto [type, value] = Unwrapped(*given, givenValue);
        if (type.Kind() != ValueKind::List) throw FormatError("a list doesn't fit " + type.Name());
        // A fixed list is cleared because the text may have fewer elements than it has places. A
        // list that can grow isn't emptied here, so whoever wants just the elements of the text
        // must pass an empty one.
        if (type.HasFixedSize()) type.Clear(value);
        _frames.push_back({Frame::List, &type, value, nullptr});
        return true;
    }
    bool end_array() override { return End(); }

    bool key(string_t& name) override {
        Frame& frame = _frames.back();
        // Set before anything can fail, so that Path() ends with this key in errors and in the
        // report.
        frame.Name = name;
        // Stays empty for a name that nobody knows, which makes the following value a skipped one.
        _next = {};
        switch (frame.Kind) {
            case Frame::Fields: {
                // The exact name wins. Only when there is none does the first field that matches
                // without regard to case get the value, so "name" can fill Name.
                const Field* field = frame.Record->FindField(name);
                if (!field)
                    for (const Field* each : frame.Record->Fields())
                        if (std::equal(each->Name.begin(), each->Name.end(), name.begin(), name.end(), [](char a, char b) {
                                return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
                            })) {
                            field = each;
                            break;
                        }
                if (field) _next = {field->Value, field->Address(frame.Value)};
                return true;
            }
            case Frame::Map: {
                const auto key = frame.Type->Key()->New();
                // A key that doesn't fit, such as "abc" for an integer, costs just its own entry:
                // it goes into the report, if there is one, and its value is skipped.
                if (!SetKey(*frame.Type->Key(), key.get(), name)) {
                    if (_report) _report->SkippedKeys.push_back(Path());
                    return true;
                }
                _next = {frame.Type->Element(), frame.Type->AddKey(frame.Value, key.get())};
                return true;
            }
            case Frame::Components:
                // The text member leads back to the whole value with its own type, so string()
                // hands the text to SetText. The components lead to single floats inside the
                // value.
                if (frame.Type->JsonMember() && name == frame.Type->JsonMember()) _next = {frame.Type, frame.Value};
                for (std::size_t i = 0; i < frame.Type->Components().size(); ++i)
                    if (name == frame.Type->Components()[i]) _next = {&ValueTypeOf<float>(), static_cast<float*>(frame.Value) + i};
                return true;
            default: return true;
        }
    }
    // Throws instead of returning false, so broken text and values that don't fit leave sax_parse
    // the same way and get their path in Read.
    bool parse_error(std::size_t position, const std::string&, const nlohmann::detail::exception& error) override {
        throw FormatError(Format("the JSON text is wrong at {0}: {1}", position, error.what()));
    }

    // Where the reader stands, from the outermost container inwards. With the key Items, two
    // finished elements of its list and then the key Price, it gives Items[2].Price. This works
    // because Count is raised after an element is done, so until then it is the element's index
    // from zero.
    std::string Path() const {
        std::string path;
        for (const Frame& frame : _frames) {
            if (frame.Kind == Frame::List) path += "[" + std::to_string(frame.Count) + "]";
            else if (!frame.Name.empty()) path += (path.empty() ? "" : ".") + frame.Name;
        }
        return path;
    }

private:
    struct Target {
        const ValueType* Type = nullptr;
        void* Value = nullptr;
    };
    // One open container. Type describes a list, a map or a value with components, Record an
    // object with fields; a skipped container has neither. Name is the latest key, Count the
    // number of values finished so far.
    struct Frame {
        enum { Fields, Map, List, Components, Skipped } Kind;
        const ValueType* Type;
        void* Value;
        const Engine::Type* Record;
        std::string Name{};
        int Count = 0;
    };

    // What an optional holds, made when it is missing.
    static std::pair<const ValueType&, void*> Unwrapped(const ValueType& type, void* value) {
        if (type.Kind() != ValueKind::Optional) return {type, value};
        void* inside = type.Inside(value);
        // Calls itself, so an optional within an optional is opened down to the value that isn't
        // one.
        return Unwrapped(*type.Element(), inside ? inside : type.Emplace(value));
    }

    // All of the text; also "NaN" and "-Infinity".
    template <class T>
    static std::optional<T> Parsed(std::string_view text) {
        T number{};
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // from_chars stops at the first character that doesn't belong to the number, so "12 " ends
        // early and is refused. A number too large for T comes back as an error and is refused as
        // well.
        return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
    }

    static bool SetKey(const ValueType& type, void* key, const std::string& name) {
        switch (type.Kind()) {
            case ValueKind::Enum: {
                const auto member = type.Enum()->Parse(name);
                // An unknown name and a member outside the 32-bit range are both refused.
                if (!member || !std::in_range<std::int32_t>(*member)) return false;
                type.SetInteger(key, *member);
                return true;
            }
            case ValueKind::Int32:
            case ValueKind::Int64: {
                const auto number = Parsed<std::int64_t>(name);
                if (number) type.SetInteger(key, *number);
                return number.has_value();
            }
            default: type.SetText(key, name); return true;
        }
    }

    // The place for the next value: given by the key before it, else a new element of the list.
    Target NextTarget() {
        // The place is taken out as it is read, so it serves one value and can't receive the next
        // one by accident.
        if (_next.Type || _frames.empty()) return std::exchange(_next, {});
        return {};
    }
    // Gives the coming element of a list its place; in other containers key() has already done
    // that. A growing list gets a new element. A fixed one offers its places by index: with three
    // places and five elements in the text, the last two find none and are skipped. It must run
    // once for each element, and the element is finished before the next Add, so its address
    // needn't outlive a list that moves its content.
    void PrepareElement() {
        if (_frames.empty() || _frames.back().Kind != Frame::List) return;
        Frame& list = _frames.back();
        const int index = list.Count;
        if (!list.Type->HasFixedSize()) _next = {list.Type->Element(), list.Type->Add(list.Value)};
        else if (static_cast<std::size_t>(index) < list.Type->Size(list.Value))
            _next = {list.Type->Element(), list.Type->At(list.Value, static_cast<std::size_t>(index))};
        else _next = {};
    }

    // The common path of all single values: find the place, let the action store the value there,
    // count it. Without a place the action doesn't run, so a skipped value can't raise a type
    // error. An action that throws leaves the count as it was, and Path() names the right element.
    template <class Action>
    bool Take(Action action) {
        if (_rootType) throw FormatError("a single value doesn't fit " + _rootType->FullName());
        PrepareElement();
        const Target target = NextTarget();
        if (target.Type) action(*target.Type, target.Value);
        Count();
        return true;
    }
    void Count() {
        if (!_frames.empty()) ++_frames.back().Count;
    }

    // Stores whole numbers and bools, which may stand in for each other: true becomes 1 in an
    // integer field, and 5 becomes true in a bool. The name is the word for a bool and null for a
    // number, so a text field gets "true" or "12".
    bool Scalar(std::int64_t number, const char* name, bool isBool) {
        return Take([&](const ValueType& outer, void* outerValue) {
            const auto [type, value] = Unwrapped(outer, outerValue);
            if (type.Kind() == ValueKind::Float || type.Kind() == ValueKind::Double)
                return type.SetNumber(value, static_cast<double>(number));
            if (type.Kind() == ValueKind::Text) return type.SetText(value, name ? std::string(name) : ToText(number));
            // Relies on the order of ValueKind: kinds after Int64 are refused, enums excepted.
            // Bool has to come before Int64 to reach the line below.
            if (type.Kind() > ValueKind::Int64 && type.Kind() != ValueKind::Enum)
                throw FormatError(std::string(isBool ? "a bool" : "a number") + " doesn't fit " + type.Name());
            if (type.Kind() == ValueKind::Bool) return type.SetInteger(value, number != 0);
            type.SetInteger(value, number);
        });
    }

    bool Skip() {
        // Skipped containers need a frame as well: the events for their content and their end
        // refer to the last frame.
        _frames.push_back({Frame::Skipped, nullptr, nullptr, nullptr});
        return true;
    }
    bool End() {
        const Frame& done = _frames.back();
        // The object is complete now, and the objects inside it have had their AfterReading
        // before. Needs the frame, so it comes before pop_back, which ends the reference.
        if (done.Kind == Frame::Fields) done.Record->AfterReading(done.Value);
        _frames.pop_back();
        _next = {};
        // After the pop, so it counts the finished container as one value of the container around
        // it.
        Count();
        return true;
    }

public:
    // The parser announces containers without a key inside lists.
    void BeforeContainer() {
        if (!_rootType) PrepareElement();
    }

private:
    // The open containers, outermost first. Empty before the root container and after its end.
    std::vector<Frame> _frames;
    // Where the next value goes; without a Type the value is skipped.
    Target _next;
    // May be null; then refused map keys are dropped silently.
    JsonReport* _report;
    const Type* _rootType = nullptr;
    void* _rootObject = nullptr;
};

// Gives a list or object that is itself a list element its place before Reader looks for one.
// Single values get theirs in Take. Without this step, containers inside lists would find no place
// and be skipped.
class ListAwareReader final : public Reader {
public:
    using Reader::Reader;
    bool start_object(std::size_t count) override {
        BeforeContainer();
        return Reader::start_object(count);
    }
    bool start_array(std::size_t count) override {
        BeforeContainer();
        return Reader::start_array(count);
    }
};

template <class Root>
void Read(std::string_view text, const Root& type, void* value, JsonReport* report) {
    // Outside the try block, because the handler still needs its frames: they stand as they did
    // when the error was thrown, and so give the path to the value at fault.
    ListAwareReader reader(type, value, report);
    try {
        nlohmann::json::sax_parse(text, &reader);
    } catch (const Error& error) {
        const std::string path = reader.Path();
        // Other kinds of Error, such as one from AfterReading, become a FormatError here too. What
        // was stored before the error stays in the object, so a caller who needs all or nothing
        // must read into a fresh one.
        throw FormatError((path.empty() ? "" : path + ": ") + error.what());
    }
}

}

std::string WriteJson(const Type& type, const void* object) {
    JsonWriter json;
    WriteFields(json, type, object);
    // A member of a local variable isn't moved by a plain return; without std::move the whole text
    // would be copied.
    return std::move(json.Text);
}
std::string WriteJson(const ValueType& type, const void* value) {
    JsonWriter json;
    Write(json, type, value);
    return std::move(json.Text);
}
// Fills an existing object: fields that the text doesn't name keep what they had, so defaults can
// be set beforehand.
void ReadJson(std::string_view text, const Type& type, void* object, JsonReport* report) { Read(text, type, object, report); }
void ReadJson(std::string_view text, const ValueType& type, void* value, JsonReport* report) { Read(text, type, value, report); }

// --- cloud values ---

namespace {

// Builds a Value from the inside out. Open puts an empty container on the stack, Add hands a
// finished value to the innermost one, and Close turns that container into a Value and adds it to
// the one around it. What arrives with an empty stack is the root.
class ValueReader final : public nlohmann::json_sax<nlohmann::json> {
public:
    explicit ValueReader(std::size_t mostValues) : _valuesLeft(mostValues) {}

    bool null() override { return Add({}); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(static_cast<std::int64_t>(value)); }
    bool number_unsigned(number_unsigned_t value) override {
        if (value > static_cast<number_unsigned_t>(std::numeric_limits<std::int64_t>::max())) return Add(static_cast<double>(value));
        return Add(static_cast<std::int64_t>(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Open(true); }
    bool start_array(std::size_t) override { return Open(false); }
    bool key(string_t& name) override {
        // Kept in the map's own container, since a nested map reads other keys before this one's
        // value is complete.
        _open.back().Key = name;
        return true;
    }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool parse_error(std::size_t position, const std::string&, const nlohmann::detail::exception& error) override {
        throw FormatError(Format("the JSON text is wrong at {0}: {1}", position, error.what()));
    }
    Value Root;

private:
    // A container that is being read.
    struct Container {
        bool IsMap;
        std::string Key{};
        Value::List List{};
        std::vector<Value::Entry> Entries{};
        // There may be thousands of keys, chosen by a stranger so that all of them fall on one place of a hash table.
        std::map<std::string, std::size_t> Places{};
    };

    bool Open(bool isMap) {
        if (_open.size() > DeepestNesting) throw FormatError("the JSON text is nested too deeply");
        _open.push_back({isMap});
        return true;
    }
    bool Close() {
        Container done = std::move(_open.back());
        _open.pop_back();
        // The container is off the stack by now, so Add reaches its parent, or sets Root when
        // there is none.
        return Add(done.IsMap ? Value::MapOf(std::move(done.Entries)) : Value(std::move(done.List)));
    }
    bool Add(Value value) {
        // Counts lists and maps too, at their end. With a limit of 3, [1,2] just fits: two numbers
        // and the list. In [1,2,3] the closing list is the fourth value and raises the error.
        if (_valuesLeft-- == 0) throw FormatError("the JSON text has too many values");
        if (_open.empty()) {
            Root = std::move(value);
            return true;
        }
        Container& container = _open.back();
        if (!container.IsMap) {
            container.List.push_back(std::move(value));
            return true;
        }
        // Places maps a key to its index in Entries, which keeps the order of the text. A repeated
        // key replaces the value at its first position: {"a":1,"b":2,"a":3} gives a=3, then b=2.
        // The key is copied here, so it can still be moved into Entries below.
        const auto [place, isNew] = container.Places.emplace(container.Key, container.Entries.size());
        if (isNew) container.Entries.emplace_back(std::move(container.Key), std::move(value));
        else container.Entries[place->second].second = std::move(value);
        return true;
    }
    std::vector<Container> _open;
    // How many more values may be added before the text is refused.
    std::size_t _valuesLeft;
};

// Asks for one kind after the other; the accessors return null for a kind that the value doesn't
// have. What is left at the end is written as a map, so a new kind of Value needs a branch before
// that.
void Write(JsonWriter& json, const Value& value) {
    if (value.IsNull()) json.Null();
    else if (const auto* flag = value.Bool()) json.Bool(*flag);
    else if (const auto* integer = value.Integer()) json.Integer(*integer);
    else if (const auto* number = value.Double()) json.Double(*number);
    else if (const auto* text = value.Text()) json.String(*text);
    else if (const auto* list = value.AsList()) {
        json.Text += '[';
        for (std::size_t i = 0; i < list->size(); ++i) {
            if (i > 0) json.Text += ',';
            Write(json, (*list)[i]);
        }
        json.Text += ']';
    } else {
        json.Text += '{';
        bool isFirst = true;
        for (const auto& [key, entry] : value.EntriesOfMap()) {
            // exchange returns the old flag and clears it, so the comma is left out before the
            // first entry alone.
            if (!std::exchange(isFirst, false)) json.Text += ',';
            json.String(key);
            json.Text += ':';
            Write(json, entry);
        }
        json.Text += '}';
    }
}

}

std::string Value::ToJson() const {
    JsonWriter json;
    Write(json, *this);
    return std::move(json.Text);
}

Value Value::FromJson(std::string_view text, std::size_t mostValues) {
    ValueReader reader(mostValues);
    // The result needs no check: a syntax error throws from parse_error, as do too many values or
    // too deep nesting, so Root is complete after this line.
    nlohmann::json::sax_parse(text, &reader);
    return std::move(reader.Root);
}

}
