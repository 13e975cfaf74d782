/*
 * Mixes two colour tables by the hour into a render texture and hands that to the volume's colour
 * lookup. OnFrame works out the hour and calls Refresh at intervals; Refresh finds the two keys
 * around the hour and draws the mixture. appliedTime remembers the hour last drawn, and -1, which
 * no hour can be, forces a new drawing.
 */
#include "game/presentation/LutBlender.h"

#include "engine/draw/Graphics.h"
#include "engine/draw/Material.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Volume.h"
#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/presentation/CameraController.h"
#include "game/util/FloatExtensions.h"

REFLECT(LutBlender::LutKey)
    FIELD(time)
    FIELD(lut)
END
REFLECT(LutBlender, Engine::Component)
    FIELD(volume)
    FIELD(blendShader)
    FIELD(defaultLut)
    FIELD(keys)
    FIELD(contribution)
    FIELD(updateInterval)
    FIELD(updateTimeOfDay)
    FIELD(irlSecondsPerDay)
END

static void UpdateVolumes() {
    if (const auto cameras = ::CameraStuff::CameraController::Instance) cameras->UpdateVolumes();
}

// Takes 25 to 1 and -1 to 23. The clamp catches what rounding may leave outside the day.
float LutBlender::WrapDay(float hours) { return std::clamp(hours - 24 * std::floor(hours / 24), 0.0f, 24.0f); }
void LutBlender::SetTimeOfDay(float hours) { timeOfDay = WrapDay(hours); }

void LutBlender::OnEnabled() {
    Component::OnEnabled();
    if (!volume) volume = Get<Engine::Volume>();
    // Without these, colorLookup stays null and Refresh does nothing.
    if (!volume || !blendShader) return;
    colorLookup = volume->Find<Engine::ColorLookup>();
    if (!colorLookup) colorLookup = volume->Add<Engine::ColorLookup>();
    constexpr int Size = Engine::ColorLookup::Size;
    material = Engine::MakeShared<Engine::Material>(blendShader);
    lut = Engine::MakeShared<Engine::RenderTexture>(Size * Size, Size, Engine::RenderTexture::DepthFormat::None, "BlendedLut");
    colorLookup->Texture = lut.Pointer();
    appliedTime = -1;
    Refresh();
}

void LutBlender::OnDisabled() {
    // The lookup gets the default table before the render texture it was using is let go.
    if (colorLookup) colorLookup->Texture = defaultLut;
    UpdateVolumes();
    lut = nullptr;
    material = nullptr;
    colorLookup = nullptr;
    Component::OnDisabled();
}

void LutBlender::OnFrame() {
    if (updateTimeOfDay) {
        const Engine::DateTime now = Engine::DateTime::Now();
        const double seconds = (now - now.Date()).TotalSeconds();
        // With 10 seconds to a day, 12 seconds after midnight are 1.2 days; the remaining 0.2
        // gives 4.8 hours.
        SetTimeOfDay(static_cast<float>(std::fmod(seconds / static_cast<double>(irlSecondsPerDay), 1.0) * 24));
    }
    if (updateInterval > 0 && Engine::Time::UnscaledNow() - lastRefresh < static_cast<double>(updateInterval)) return;
    lastRefresh = Engine::Time::UnscaledNow();
    Refresh();
}

void LutBlender::Refresh() {
    if (!colorLookup || keys.empty()) return;
    colorLookup->Contribution = contribution;
    // A render texture can lose its contents, and then has to be drawn again though the hour is
    // the same.
    if (!lut->IsCreated()) appliedTime = -1;
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(appliedTime, timeOfDay)) return;
    appliedTime = timeOfDay;
    // The last table of the day leads to the first one of the next.
    std::size_t from = keys.size() - 1;
    if (timeOfDay >= keys.front().time)
        while (from > 0 && keys[from].time > timeOfDay) --from;
    const std::size_t to = (from + 1) % keys.size();
    // With keys at 6, 12 and 20, the hour 3 lies between 20 and 6. The length is 6 - 20, wrapped
    // to 10; the way gone is 3 - 20, wrapped to 7; so the blend is 0.7. A single key gives length
    // 0 and blend 0.
    const float length = WrapDay(keys[to].time - keys[from].time);
    material->SetTexture("_LutB", keys[to].lut);
    material->SetFloat("_Blend", length > 0 ? WrapDay(timeOfDay - keys[from].time) / length : 0);
    if (keys[from].lut) {
        lut->Create();
        Engine::Graphics::Copy(*keys[from].lut, *lut, material.Get());
    }
    UpdateVolumes();
}
