#pragma once
#include "engine/draw/CardName.h"
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

struct Picture;

enum class TextureKind {
    Color,  // a picture with alpha
    Mask,   // one byte a texel; drawn as white of that alpha
    Data,   // four numbers a texel that only shaders and rules understand
};
enum class TextureWrap { Clamp, Repeat };
enum class TextureFilter { Smooth, Sharp };

// Texels that things are drawn with. The graphics card gets them when the texture is first drawn; memory keeps them only for who
// asks. Coordinates run from the lower left corner. What can't be read is told once and stays empty: a damaged file costs only itself.
//
// Helper threads may read texels while the main thread draws. They share `_picture` and `_visible` only, both behind `_reading`; the rest
// belongs to the main thread.
class Texture : public AssetObject {
public:
    // Of a PNG file, which is read when it is needed.
    explicit Texture(std::string file, TextureKind kind = TextureKind::Color);
    // Of something else that can be made again whenever it is needed, on any thread.
    Texture(int width, int height, std::function<Picture()> read);
    explicit Texture(Picture picture, TextureKind kind = TextureKind::Color);
    // Empty; SetRows fills it.
    Texture(int width, int height, TextureKind kind);
    ~Texture() override;

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }
    TextureKind Kind() const { return _kind; }
    TextureWrap Wrap() const { return _wrap; }
    TextureFilter Filter() const { return _filter; }
    void SetFilter(TextureFilter filter) { _filter = filter; }

    // The texels as they are in the file. From the first call on they stay in memory.
    const Picture& Texels() const;
    // The same for the graphics card, or who makes another texture of them: they leave memory unless somebody keeps them.
    std::vector<std::uint8_t> TakeTexels() const;
    // Whether there is something to see about this texel. Known in steps of a few texels, without keeping them all in memory.
    bool IsVisibleAt(Vector2 texel) const;
    static constexpr int VisibilityStep = 4;
    // Decodes the file now, so that the first drawing doesn't wait for it. On any thread.
    void ReadAhead() const;
    void ForgetReadAhead() const;
    // New texels for some rows, the lowest row of the texture being 0.
    void SetRows(int first, int count, const std::uint8_t* texels);

protected:
    explicit Texture(TextureKind kind) : _kind(kind) {}
    void SetSize(int width, int height) { _width = width, _height = height; }
    void SetSource(std::function<Picture()> read) { _read = std::move(read); }

private:
    friend class Graphics;
    // What lies on the card. A large picture that is only seen from afar needs no more than its half there, a quarter of the memory.
    enum class Copy { Whole, Half, HalfUntilRead };

    bool CanBeHalf() const;
    void Read() const;
    // While _reading is held:
    void MakeSureItIsRead() const;
    Picture Decode() const;
    void NoteWhatIsVisible() const;

    int _width = 0, _height = 0;
    TextureKind _kind;
    TextureWrap _wrap = TextureWrap::Clamp;
    TextureFilter _filter = TextureFilter::Smooth;
    std::function<Picture()> _read;
    mutable std::mutex _reading;
    mutable std::shared_ptr<Picture> _picture;
    mutable bool _isDamaged = false;
    mutable std::atomic<bool> _isKept = false;
    mutable std::vector<bool> _visible;  // by steps; never changes once it is known
    mutable std::atomic<bool> _isVisibleKnown = false;
    mutable CardName _card;
    mutable Copy _copy = Copy::Whole;
    mutable double _seenNearAt = -1000;  // in seconds of real time
};

}
