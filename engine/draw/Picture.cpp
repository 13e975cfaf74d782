/*
 * Reads pictures from image files or from zstd-packed texels, cuts parts out of them and writes
 * them as PNG. Both ways of loading end in RGBA rows with the lowest first. SDL's surfaces begin
 * with the uppermost row, so Load and Save turn the order round, while packed rows are taken as
 * they stand. SizeOf looks at the header alone, and Unpack needs it to make room before it
 * decompresses.
 */
#include "engine/draw/Picture.h"

#include "engine/object/Error.h"
#include "engine/object/SlowFrames.h"

#include <SDL2/SDL_image.h>
#include <zstd.h>

#include <cstring>
#include <fstream>
#include <memory>

namespace Engine {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

constexpr std::string_view Packed = "TEXELS";
// Six bytes of mark and two numbers of four bytes, width and height: the compressed data begins at
// byte 14.
constexpr int PackedStart = Packed.size() + 8;  // with the size

Picture Unpack(const std::string& file) {
    const Picture::Size size = Picture::SizeOf(file);
    Picture picture(size.Width, size.Height);
    std::ifstream stream(file, std::ios::binary);
    stream.ignore(PackedStart);
    const std::string data{std::istreambuf_iterator<char>(stream), {}};
    const std::size_t count = ZSTD_decompress(picture.Pixels.data(), picture.Pixels.size(), data.data(), data.size());
    // The count is either the bytes written or an error code, which is a huge number; one
    // comparison catches both a failure and data that fills less than the picture.
    if (count != picture.Pixels.size())
        throw Error("the picture " + file + " can't be read: " + (ZSTD_isError(count) ? ZSTD_getErrorName(count) : "it ends too early"));
    return picture;
}

}

Picture Picture::Part(int x, int y, int width, int height) const {
    if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > Width || y + height > Height)
        throw OutOfRangeError("a part of a picture must lie within it");
    Picture part(width, height, Channels);
    // Row by row, since the rows of a part don't lie next to each other in the whole picture.
    for (int row = 0; row < height; ++row) std::memcpy(part.At(0, row), At(x, y + row), static_cast<std::size_t>(width) * Channels);
    return part;
}

Picture Picture::Load(const std::string& file) {
    const SlowFrames::Work work("reading", file.substr(file.rfind('/') + 1));
    if (file.ends_with(".texels")) return Unpack(file);
    const Surface read(IMG_Load(file.c_str()), &SDL_FreeSurface);
    // A null from IMG_Load skips the conversion, so the one check below covers both failures.
    const Surface surface(read ? SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr, &SDL_FreeSurface);
    if (!surface) throw Error("the picture " + file + " can't be read: " + SDL_GetError());
    Picture picture(surface->w, surface->h);
    // Of three rows, 0 goes to 2, 1 to 1 and 2 to 0. The surface may pad its rows, so pitch, not
    // Width * 4, leads from one to the next.
    for (int row = 0; row < picture.Height; ++row)
        std::memcpy(picture.At(0, picture.Height - 1 - row), static_cast<const char*>(surface->pixels) + row * surface->pitch,
            static_cast<std::size_t>(picture.Width) * 4);
    return picture;
}

void Picture::Save(const std::string& file) const {
    const Surface surface(SDL_CreateRGBSurfaceWithFormat(0, Width, Height, 32, SDL_PIXELFORMAT_RGBA32), &SDL_FreeSurface);
    for (int row = 0; surface && row < Height; ++row) {
        auto* to = static_cast<std::uint8_t*>(surface->pixels) + row * surface->pitch;
        const std::uint8_t* from = At(0, Height - 1 - row);
        // Coverage becomes an opaque grey: 128 is written as 128, 128, 128, 255.
        if (Channels == 4) std::memcpy(to, from, static_cast<std::size_t>(Width) * 4);
        else
            for (int x = 0; x < Width; ++x) to[4 * x] = to[4 * x + 1] = to[4 * x + 2] = from[x], to[4 * x + 3] = 255;
    }
    if (!surface || IMG_SavePNG(surface.get(), file.c_str()) != 0)
        throw Error("the picture " + file + " can't be written: " + SDL_GetError());
}

Picture::Size Picture::SizeOf(const std::string& file) {
    // A missing file leaves the zeroes, which match neither mark and end in the error below.
    unsigned char start[24] = {};
    std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(start), sizeof start);
    Size size{};
    if (std::memcmp(start, Packed.data(), Packed.size()) == 0) {
        // Lowest byte first, unlike PNG: the bytes 0, 2, 0, 0 mean 512.
        const auto number = [&](std::size_t at) { return start[at] | start[at + 1] << 8 | start[at + 2] << 16 | start[at + 3] << 24; };
        size = {number(Packed.size()), number(Packed.size() + 4)};
    } else if (std::memcmp(start, "\x89PNG", 4) == 0) {
        // After the signature, length and name of the first chunk.
        const auto number = [&](std::size_t at) { return start[at] << 24 | start[at + 1] << 16 | start[at + 2] << 8 | start[at + 3]; };
        size = {number(16), number(20)};
    } else throw Error("the picture " + file + " is no file of pictures");
    constexpr int Most = 1 << 14;  // more fits on no graphics card
    // A highest byte of 128 or more makes a number negative, which is refused here too. The limit
    // also bounds what Unpack allocates: 16384 * 16384 * 4 bytes, 1 GiB.
    if (size.Width <= 0 || size.Height <= 0 || size.Width > Most || size.Height > Most)
        throw Error("the picture " + file + " has no size that can be used");
    return size;
}

}
