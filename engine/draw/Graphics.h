#pragma once
#include "engine/object/Matrix.h"

#include <span>

namespace Engine {

class DrawList;
class Material;
class RenderTexture;
class Shader;
class ShaderValues;
class Texture;
class TextureArray;
struct Picture;
struct Vertex;

// The graphics card: textures on it, and lists of quads drawn into render textures. Without a screen nothing is there and every
// call is harmless. Main thread only.
class Graphics {
public:
    static bool IsUp();

    // Draws into a part of the target, in pixels from its lower left corner. `view` maps the list's places to -1..1 on both axes.
    static void Draw(DrawList& list, const Matrix& view, const RenderTexture& target, const Rect& viewport);
    // The list's textures will soon be drawn the same way. A helper thread reads those that aren't on the card, and each is taken there in a
    // frame of its own.
    static void Expect(DrawList& list, const Matrix& view, const Rect& viewport);
    static void Clear(const RenderTexture& target, const Rect& area, const Color& color);
    // Fills the whole target with the source, drawn through the material; none: as it is.
    static void Copy(const Texture& source, const RenderTexture& target, const Material* material = nullptr);
    static Picture Read(const RenderTexture& source);

    // Calls to the card since the engine's start, for tests and tuning.
    static int DrawCallCount();

    // --- the engine's part ---
    // The window's own picture, below all others; an OpenGL ES 3 context is current.
    static void Start();
    static void Stop();
    // The driver keeps some megabytes for its compiler; the next shader brings them back.
    static void ReleaseCompiler();
    // Until the card has drawn everything.
    static void Finish();
    static void ShowInWindow(const RenderTexture& picture, const Rect& place, Vector2 windowSize);
    // Frees what was let go on other threads, and reports what the card refused.
    static void EndFrame();

private:
    friend class RenderTexture;
    friend class Shader;
    friend class Texture;

    static void Create(const RenderTexture& texture);
    static void Release(const RenderTexture& texture);
    static void UpdateRows(const Texture& texture, int first, int count);
    static void Forget(const Texture& texture);
    static void Forget(const Shader& shader);
    static unsigned Upload(const Texture& texture);
    static void KeepHalf(const Texture& texture);
    static void ReadWhole(const Texture& texture);
    static void ReadNextExpected();
    static void NoteWhatIsNear(const Texture* texture, std::span<const Vertex> corners, const Matrix& view, Vector2 pixels);
    static unsigned Upload(const TextureArray& array);
    static unsigned ProgramOf(const Material* material, std::size_t pages);
    static void UseMaterial(const Material* material, const ShaderValues* values, const Matrix& view, std::size_t pages);
};

}
