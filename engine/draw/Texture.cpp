#include "engine/draw/Texture.h"

#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"

namespace Engine {

static int ChannelsOf(TextureKind kind) { return kind == TextureKind::Mask ? 1 : 4; }

Texture::Texture(std::string file, TextureKind kind) : _kind(kind), _file(std::move(file)) {
    const auto size = Picture::SizeOf(_file);
    SetSize(size.Width, size.Height);
}

Texture::Texture(Picture picture, TextureKind kind)
    : _width(picture.Width), _height(picture.Height), _kind(kind), _picture(std::make_shared<Picture>(std::move(picture))), _isKept(true) {}

Texture::Texture(int width, int height, TextureKind kind) : Texture(Picture(width, height, ChannelsOf(kind)), kind) {}

Texture::~Texture() { Graphics::Forget(*this); }

const Picture& Texture::Read() const {
    const std::lock_guard lock(_reading);
    if (!_picture) _picture = std::make_shared<Picture>(Picture::Load(_file));
    return *_picture;
}

void Texture::ReadAhead() const {
    if (!_card) Read();
}

const Picture& Texture::Texels() const {
    _isKept = true;
    return Read();
}

void Texture::SetRows(int first, int count, const std::uint8_t* texels) {
    std::copy_n(texels, static_cast<std::size_t>(count) * _width * ChannelsOf(_kind), _picture->At(0, first));
    Graphics::UpdateRows(*this, first, count);
}

}
