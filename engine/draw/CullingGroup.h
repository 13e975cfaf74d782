#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <memory>
#include <vector>

namespace Engine {

class Camera;

struct BoundingSphere {
    Vector3 Center;
    float Radius = 0;
};

// Tells when spheres come into a camera's view and leave it, once a frame after the cameras were placed. While the camera is
// switched off nothing is reported.
class CullingGroup {
public:
    struct Change {
        int Index;
        bool IsVisible;
    };

    CullingGroup();
    ~CullingGroup();
    CullingGroup(const CullingGroup&) = delete;
    CullingGroup& operator=(const CullingGroup&) = delete;

    void SetCamera(Ref<Camera> camera);
    // The owner writes into the list as he likes; only the first `count` take part.
    void SetSpheres(Shared<std::vector<BoundingSphere>> spheres);
    void SetCount(int count);
    // Every sphere counts as invisible until it is first reported. A report may add, move and remove spheres.
    void SetListener(Callback<void(Change)> listener);
    // At this moment, whatever was reported; while the camera is off, as it saw the world last.
    bool IsVisible(int index) const;

    static void Install();

private:
    struct State;
    static void ReportAll();

    std::shared_ptr<State> _state;
};

}
