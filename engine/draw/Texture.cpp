/*
 * Decides when a texture's texels are in memory: decoded when somebody needs them, given away once
 * for the graphics card, or kept for good after Texels was called. Decoding happens under
 * _reading, so a helper thread and the main thread never do it for the same texture at once. The
 * first decoding also leaves a coarse map of what is visible, which outlives the texels. Reading
 * ahead is limited by a count of bytes that all textures share.
 */
#include "engine/draw/Texture.h"

#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"

#include <atomic>

namespace Engine {

static int ChannelsOf(TextureKind kind) { return kind == TextureKind::Mask ? 1 : 4; }

// Rounds up, so that a rest gets a step of its own: 10 texels take 3 steps of 4.
static int StepsOf(int length) { return (length + Texture::VisibilityStep - 1) / Texture::VisibilityStep; }

static std::vector<bool> VisibleSteps(const Picture& picture) {
    const int width = StepsOf(picture.Width);
    std::vector<bool> visible(static_cast<std::size_t>(width) * StepsOf(picture.Height));
    for (int y = 0; y < picture.Height; ++y)
        for (int x = 0; x < picture.Width; ++x)
            if (picture.At(x, y)[3] > 127)
                visible[static_cast<std::size_t>(y / Texture::VisibilityStep) * width + x / Texture::VisibilityStep] = true;
    return visible;
}

Texture::Texture(std::string file, TextureKind kind) : _kind(kind) {
    const auto size = Picture::SizeOf(file);
    SetSize(size.Width, size.Height);
    _read = [file = std::move(file)] { return Picture::Load(file); };
}

Texture::Texture(int width, int height, std::function<Picture()> read)
    : _width(width), _height(height), _kind(TextureKind::Color), _read(std::move(read)) {}

// The width and height are declared before _picture and so are read before the picture is moved
// away. It is kept from the start, as there is no _read to make it again.
Texture::Texture(Picture picture, TextureKind kind)
    : _width(picture.Width), _height(picture.Height), _kind(kind), _picture(std::make_shared<Picture>(std::move(picture))), _isKept(true) {}

Texture::Texture(int width, int height, TextureKind kind) : Texture(Picture(width, height, ChannelsOf(kind)), kind) {}

Texture::~Texture() { Graphics::Forget(*this); }

void Texture::NoteWhatIsVisible() const {
    if (_isVisibleKnown) return;
    if (_picture->Channels == 4) _visible = VisibleSteps(*_picture);
    // Set last, because IsVisibleAt looks at this flag without the lock and then reads _visible.
    // With fewer than four channels the map stays empty, which means visible everywhere.
    _isVisibleKnown = true;
}

Picture Texture::Decode() const {
    // A source that failed once isn't tried again, so its error is reported once.
    if (_isDamaged) return {_width, _height, ChannelsOf(_kind)};
    try {
        Picture picture = _read();
        if (picture.Width == _width && picture.Height == _height) return picture;
        // Caught just below, so a wrong size ends like a failed read: callers can rely on a
        // picture of _width x _height.
        throw Error("its size has changed");
    } catch (const std::exception& error) {
        Errors::Report(error, "the texture " + Key() + ", which stays empty");
        _isDamaged = true;
        return {_width, _height, ChannelsOf(_kind)};
    }
}

void Texture::MakeSureItIsRead() const {
    if (!_picture) _picture = std::make_shared<Picture>(Decode());
    NoteWhatIsVisible();
}

void Texture::Read() const {
    const std::lock_guard lock(_reading);
    MakeSureItIsRead();
}

std::vector<std::uint8_t> Texture::TakeTexels() const {
    const std::lock_guard lock(_reading);
    MakeSureItIsRead();
    // Who keeps the texels leaves them here and the caller gets a copy; otherwise they are moved
    // out and the next need decodes again.
    if (_isKept) return _picture->Pixels;
    const auto picture = std::exchange(_picture, nullptr);
    return std::move(picture->Pixels);
}

// What waits to be drawn is in nobody's way, up to so many bytes. The rest is read when it is first seen: a scene names far more than that.
static constexpr std::size_t MostReadAhead = 64 * 1024 * 1024;
static std::atomic<std::size_t> readAhead;

void Texture::ReadAhead() const {
    const std::size_t size = static_cast<std::size_t>(_width) * _height * ChannelsOf(_kind);
    const std::lock_guard lock(_reading);
    if (_card || _picture) return;
    // Holds no object, only a deleter that gives the bytes back when its last copy goes. It is
    // made before the bytes are added, so the return below gives them back too, and the picture's
    // deleter carries a copy for as long as the picture lives.
    const std::shared_ptr<void> place(nullptr, [size](void*) { readAhead -= size; });
    // With 60 MiB already counted, a colour texture of 2048 x 2048 would add 16 and is left for
    // later.
    if (readAhead.fetch_add(size) + size > MostReadAhead) return;
    _picture = {new Picture(Decode()), [place](Picture* picture) { delete picture; }};
    NoteWhatIsVisible();
}

void Texture::ForgetReadAhead() const {
    // What is being read at this moment is wanted.
    const std::unique_lock lock(_reading, std::try_to_lock);
    // A kept picture has to stay, since Texels has handed out references to it.
    if (lock && !_isKept) _picture = nullptr;
}

bool Texture::CanBeHalf() const {
    static constexpr int WorthIt = 512 * 512;
    return _read && !_isKept && _kind == TextureKind::Color && _filter == TextureFilter::Smooth && _width * _height >= WorthIt &&
        !weak_from_this().expired();
}

const Picture& Texture::Texels() const {
    // Set before reading: from then on TakeTexels and ForgetReadAhead on other threads leave the
    // picture in place, so the reference stays valid.
    _isKept = true;
    Read();
    return *_picture;
}

void Texture::SetRows(int first, int count, const std::uint8_t* texels) {
    // Writes straight into _picture, so it must be in memory, as it is for a texture made from a
    // size or a picture. `texels` needs `count` full rows.
    std::copy_n(texels, static_cast<std::size_t>(count) * _width * ChannelsOf(_kind), _picture->At(0, first));
    Graphics::UpdateRows(*this, first, count);
}

bool Texture::IsVisibleAt(Vector2 texel) const {
    if (!_isVisibleKnown) Read();
    const int x = static_cast<int>(texel.X) / VisibilityStep, y = static_cast<int>(texel.Y) / VisibilityStep;
    const int width = StepsOf(_width);
    return x >= 0 && y >= 0 && x < width && y < StepsOf(_height) && (_visible.empty() || _visible[static_cast<std::size_t>(y) * width + x]);
}

}
