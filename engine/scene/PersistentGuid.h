#pragma once
#include "engine/object/Component.h"
#include "engine/object/Guid.h"
#include "engine/object/TextForm.h"
#include "engine/scene/ContentNames.h"

namespace Engine {

class Scene;

// The identities that things of scenes have.
inline constexpr NameKind GuidNames{"thing with the GUID"};

// Gives a scene object an identity that saves can name. It is found while its scene is open, also when it is inactive.
class PersistentGuid : public Component {
public:
    const Guid& Id() const { return _guid; }
    bool IsGiven() const { return !_isNew && !_guid.IsEmpty(); }  // by its scene, so that saves find it again
    void SetId(const Guid& id);
    static Ref<Object> Find(const Guid& id);
    // Reports each object of a scene that has just been built and has no identity of its own, or that of somebody else: saves would mix
    // them up.
    static void CheckScene(const Scene& scene);

protected:
    void OnBuilt() override;  // one without an identity gets a new one

private:
    void DefineName() const { ContentNames::Define(GuidNames, _guid.ToText()); }

    Guid _guid;
    bool _isNew = false;

    REFLECTED
};

// A designer's reference to such an object, perhaps in another scene. It always knows the GUID.
class GuidReference {
public:
    GuidReference() = default;
    explicit GuidReference(const Guid& id) : _id(id) {}
    const Guid& Id() const { return _id; }
    Ref<Object> Get() const { return PersistentGuid::Find(_id); }
    bool operator==(const GuidReference&) const = default;

private:
    Guid _id;
};

template <>
struct TextForm<GuidReference> {
    static std::string ToText(const GuidReference& reference) { return reference.Id().ToText(); }
    static GuidReference FromText(std::string_view text) {
        ContentNames::Expect(GuidNames, std::string(text));
        return GuidReference(Guid::Parse(text));
    }
};

}
