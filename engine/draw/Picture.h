#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

// Pixels in memory, the lowest row first: red, green, blue and alpha, or one byte of coverage.
struct Picture {
    int Width = 0, Height = 0;
    int Channels = 4;
    std::vector<std::uint8_t> Pixels;

    Picture() = default;
    Picture(int width, int height, int channels = 4)
        : Width(width),
          Height(height),
          Channels(channels),
          Pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * static_cast<std::size_t>(channels)) {}

    const std::uint8_t* At(int x, int y) const { return &Pixels[(static_cast<std::size_t>(y) * Width + x) * Channels]; }
    std::uint8_t* At(int x, int y) { return const_cast<std::uint8_t*>(std::as_const(*this).At(x, y)); }
    Picture Part(int x, int y, int width, int height) const;

    // PNG files, on any thread; Load also knows what tools/pack_art.py makes of them. Both raise an error when the file can't be used.
    static Picture Load(const std::string& file);
    void Save(const std::string& file) const;

    struct Size {
        int Width, Height;
    };
    // Read from the file's first bytes.
    static Size SizeOf(const std::string& file);
};

}
