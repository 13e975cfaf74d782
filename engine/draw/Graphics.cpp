/*
 * Holds what lives on the graphics card and draws lists of quads with it through OpenGL. Draw
 * groups the sorted parts of a list into calls, copies their corners into one buffer, and for each
 * call sets up a program with UseMaterial and binds textures that Upload brings to the card on
 * first use. Large textures may lie there at half size until they are seen from near. Start must
 * run before anything is drawn; names let go by Forget wait in a locked list until EndFrame
 * deletes them.
 */
#include "engine/draw/Graphics.h"

#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Material.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/TextureArray.h"
#include "engine/object/Error.h"
#include "engine/object/JobPool.h"
#include "engine/object/Log.h"
#include "engine/object/SlowFrames.h"
#include "engine/object/Time.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <deque>
#include <mutex>

namespace Engine {

namespace {

// Turns a corner's place into card coordinates with the two rows of the view matrix. The colour is
// multiplied by its alpha here, to fit the textures and the blending, which expect that.
constexpr const char* VertexCode = R"(#version 300 es
uniform vec3 ViewX, ViewY;
uniform vec4 _MainTex_ST;
layout(location = 0) in vec2 Place;
layout(location = 1) in vec2 Source;
layout(location = 2) in vec4 Color;
layout(location = 3) in vec4 Look;
layout(location = 4) in uint Page;
out vec2 place;
out vec2 textureSource;
out vec4 vertexColor;
out vec4 look;
flat out uint page;
void main() {
    place = Place;
    textureSource = Source * _MainTex_ST.xy + _MainTex_ST.zw;
    vertexColor = vec4(Color.rgb * Color.a, Color.a);
    look = Look;
    page = Page;
    gl_Position = vec4(dot(ViewX, vec3(Place, 1)), dot(ViewY, vec3(Place, 1)), 0, 1);
}
)";

// The version has to stand on the very first line, so Link puts the keywords' defines after this
// piece and before the inputs. Array samplers have no standard precision in this language and need
// one stated.
constexpr const char* FragmentStart = R"(#version 300 es
precision highp float;
precision highp sampler2DArray;
)";
// The line directive at the end makes the compiler count from the first line of the shader's own
// code, so that its messages fit what the designer wrote.
constexpr const char* FragmentInputs = R"(
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float Time;
in vec2 place;
in vec2 textureSource;
in vec4 vertexColor;
in vec4 look;
out vec4 result;
#line 1
)";
// Each corner says which of the call's textures it is cut from: a person whose parts lie on three pages is drawn in one go. Shaders of
// designers know one texture only, _MainTex.
std::string StandardShade(int pages) {
    // An array of samplers may only be indexed by constants in this version of the language, hence
    // a switch with one case for each page. With one page the loop adds nothing and the default
    // case does all the work.
    std::string code = "uniform sampler2D Pages[" + std::to_string(pages) +
        "];\nflat in uint page;\n"
        "vec4 Shade(vec2 source, vec4 color) {\n    switch (page) {\n";
    for (int i = 1; i < pages; ++i) {
        const std::string number = std::to_string(i);
        code += "    case " + number + "u: return color * texture(Pages[" + number + "], source);\n";
    }
    return code + "    default: return color * texture(Pages[0], source);\n    }\n}\n";
}
// Works on the result of Shade, whose colour is already multiplied by alpha. The place of the
// shine is stretched from 0..1 to -0.15..1.15, so that 0.5 stays in the middle while both ends lie
// outside the picture. Glow lowers only alpha: at full glow the blending takes nothing away from
// what lies behind and just adds the colour.
constexpr const char* FragmentEnd = R"(
void main() {
    vec4 color = Shade(textureSource, vertexColor * vec4(_Color.rgb * _Color.a, _Color.a));
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), look.r);
    float band = abs(look.b - (look.g * 1.3 - 0.15));
    if (look.g > 0.0 && look.g < 1.0) color.rgb += (color.a - color.rgb) * 0.75 * smoothstep(0.15, 0.0, band);
    color.a *= 1.0 - look.a;
    result = color;
}
)";

// A linked program with the places of its inputs, so that they needn't be asked for by name at
// each draw. An input that the shader doesn't use has the place -1, and OpenGL ignores values set
// there.
struct Program {
    struct Value {
        std::string Name;
        int Place;
        unsigned Type;
        std::string ScaledTexture;  // of "_MainTex_ST": "_MainTex"
    };
    unsigned Name = 0;
    std::vector<Value> Values;
    // By unit; the pages of a call are always the first, for a designer's shader the one that it calls _MainTex.
    std::vector<std::string> Textures{"_MainTex"};
    // Units below this are bound by Draw for each call, those from here on by UseMaterial.
    std::size_t PageCount = 1;
    int ViewX = -1, ViewY = -1, Time = -1;
};

// All that belongs to one OpenGL context. Start replaces it as a whole, since names from an
// earlier context mean nothing in the next.
struct Card {
    bool IsUp = false;
    unsigned Corners = 0, Indices = 0, Layout = 0;
    std::size_t QuadCount = 0;  // that the index buffer serves
    unsigned White = 0;
    std::map<unsigned, Program> Programs;
    // For calls with 1, 2, 4, 8 and 16 pages, as many as every card takes.
    std::array<unsigned, 5> Standard{};
    int DrawCalls = 0;
    // The first one is being read.
    std::deque<std::shared_ptr<const Texture>> Expected;
};
Card card;

// Textures may be let go on any thread; the card is told on the main thread.
struct Refuse {
    std::mutex Mutex;
    std::vector<unsigned> Textures, Programs;
};
// Never destroyed, so that a texture let go while the program exits still finds a mutex to lock.
Refuse& GetRefuse() {
    static auto& refuse = *new Refuse();
    return refuse;
}

// Throws the compiler's message if the code is faulty; the failed shader is deleted before.
unsigned Compile(unsigned kind, const std::vector<const char*>& code) {
    const unsigned shader = glCreateShader(kind);
    glShaderSource(shader, static_cast<int>(code.size()), code.data(), nullptr);
    glCompileShader(shader);
    int isDone = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isDone);
    if (isDone) return shader;
    char log[2000] = {};
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    glDeleteShader(shader);
    throw Error(log);
}

// Builds a program from the fixed pieces around a shader's code, then sorts its inputs into pages,
// further textures and plain values. Texture units are given out once here, as they stay the same
// for the life of the program. Throws if compiling or linking fails.
Program Link(const std::string& code, const std::set<std::string>& keywords) {
    std::string defines;
    for (const std::string& keyword : keywords) defines += "#define " + keyword + "\n";
    const unsigned fragment = Compile(GL_FRAGMENT_SHADER, {FragmentStart, defines.c_str(), FragmentInputs, code.c_str(), FragmentEnd});
    const unsigned corner = Compile(GL_VERTEX_SHADER, {VertexCode});
    Program program;
    program.Name = glCreateProgram();
    for (const unsigned shader : {corner, fragment}) {
        // Deleting a shader that is still attached only marks it; it goes when it is detached
        // below.
        glAttachShader(program.Name, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program.Name);
    for (const unsigned shader : {corner, fragment}) glDetachShader(program.Name, shader);  // or both stay in memory
    int isDone = 0;
    glGetProgramiv(program.Name, GL_LINK_STATUS, &isDone);
    if (!isDone) {
        char log[2000] = {};
        glGetProgramInfoLog(program.Name, sizeof log, nullptr, log);
        throw Error(log);
    }
    // Setting a sampler's unit works on the program in use, so it has to be this one before the
    // loop.
    glUseProgram(program.Name);
    program.ViewX = glGetUniformLocation(program.Name, "ViewX");
    program.ViewY = glGetUniformLocation(program.Name, "ViewY");
    program.Time = glGetUniformLocation(program.Name, "Time");
    int count = 0;
    glGetProgramiv(program.Name, GL_ACTIVE_UNIFORMS, &count);
    for (int i = 0; i < count; ++i) {
        char characters[200];
        int size;
        unsigned type;
        glGetActiveUniform(program.Name, static_cast<unsigned>(i), sizeof characters, nullptr, &size, &type, characters);
        const std::string name = characters;
        const int place = glGetUniformLocation(program.Name, characters);
        // OpenGL reports an array once, under the name of its first element, with the number of
        // elements as its size.
        if (name == "Pages[0]") {
            program.PageCount = static_cast<std::size_t>(size);
            program.Textures.resize(program.PageCount);
            for (int page = 0; page < size; ++page) glUniform1i(place + page, page);
            continue;
        }
        // _MainTex needs no unit told: samplers start at unit 0, which is where its entry in
        // Textures stands.
        if (place == program.ViewX || place == program.ViewY || place == program.Time || name == "_MainTex") continue;
        if (type == GL_SAMPLER_2D || type == GL_SAMPLER_2D_ARRAY) {
            // The next free unit is the present length of the list. A shader with _MainTex and one
            // more texture gives that one unit 1.
            glUniform1i(place, static_cast<int>(program.Textures.size()));
            program.Textures.push_back(name);
        } else program.Values.push_back({name, place, type, name.ends_with("_ST") ? name.substr(0, name.size() - 3) : ""});
    }
    return program;
}

// Works on the texture bound to the active unit. One without smaller copies mustn't get a filter
// that asks for them: it would count as incomplete and be read as black.
void SetTextureSettings(const Texture& texture, bool hasSmallerCopies) {
    const int wrap = texture.Wrap() == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_LOD, 1);
    const bool isSharp = texture.Filter() == TextureFilter::Sharp;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isSharp ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, isSharp ? GL_NEAREST : hasSmallerCopies ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
}

// Some drivers make a program anew, a tenth of a second each time, for every mixture of kinds of textures that its units hold. So one that
// lies on the card by its half is of the same kind as a whole one: it has a smaller copy, which is never seen.
void SetHalfSettings(const Texture& texture) {
    // The second level exists but nothing is ever written to it, so the limit on the level keeps
    // reading to the first.
    SetTextureSettings(texture, true);
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_LOD, 0.001f);
}

// Colours multiplied by their alpha blend without dark edges.
void MultiplyByAlpha(std::vector<std::uint8_t>& texels) {
    // Expects four bytes for each texel. Adding 127 rounds to the nearest: 201 at alpha 128 gives
    // (25728 + 127) / 255 = 101, where plain division would give 100.
    for (std::size_t i = 0; i < texels.size(); i += 4) {
        const unsigned alpha = texels[i + 3];
        if (alpha == 255) continue;
        for (std::size_t channel = 0; channel < 3; ++channel)
            texels[i + channel] = static_cast<std::uint8_t>((texels[i + channel] * alpha + 127) / 255);
    }
}

// Each texel is the mean of four. Made here: asked to do it, drivers now and then leave an empty picture.
std::vector<std::uint8_t> HalfOf(const std::vector<std::uint8_t>& texels, int width, int height) {
    // Expects colours multiplied by alpha, or invisible texels would tint the mean. Odd sizes lose
    // their last row or column, so 5 x 4 becomes 2 x 2; a side of 1 gives an empty result.
    const std::size_t row = static_cast<std::size_t>(width) * 4, halfRow = static_cast<std::size_t>(width / 2) * 4;
    std::vector<std::uint8_t> half(halfRow * static_cast<std::size_t>(height / 2));
    std::uint8_t* to = half.data();
    for (std::size_t start = 0; to != half.data() + half.size(); start += 2 * row) {
        // Two rows are read at once. The inner loop moves both pointers on by one texel and the
        // outer one by another, so each step passes the two texels it has used up.
        const std::uint8_t *below = &texels[start], *above = below + row;
        for (const std::uint8_t* end = to + halfRow; to != end; below += 4, above += 4)
            for (int channel = 0; channel < 4; ++channel, ++below, ++above)
                *to++ = static_cast<std::uint8_t>((below[0] + below[4] + above[0] + above[4] + 2) / 4);
    }
    return half;
}

// An index buffer that makes two triangles of every four corners.
void ServeQuads(std::size_t count) {
    // Grows by half more than asked, so that a slowly growing scene doesn't rebuild it each frame:
    // 5000 quads make room for 7500, that is 45000 indices. The second quad gets 4, 5, 6 and 4, 6,
    // 7. The buffer must be bound, which Start sees to.
    if (count <= card.QuadCount) return;
    card.QuadCount = std::max<std::size_t>(count * 3 / 2, 4096);
    std::vector<std::uint32_t> indices;
    indices.reserve(card.QuadCount * 6);
    for (std::uint32_t i = 0; i < card.QuadCount; ++i)
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof indices[0]), indices.data(), GL_STATIC_DRAW);
}

}

bool Graphics::IsUp() { return card.IsUp; }
int Graphics::DrawCallCount() { return card.DrawCalls; }

// Needs a current OpenGL context. The one vertex layout and the two buffers bound here stay bound,
// and the drawing below relies on it.
void Graphics::Start() {
    card = {};
    card.IsUp = true;
    ++CardName::Run();
    glGenVertexArrays(1, &card.Layout);
    glBindVertexArray(card.Layout);
    glGenBuffers(1, &card.Corners);
    glGenBuffers(1, &card.Indices);
    glBindBuffer(GL_ARRAY_BUFFER, card.Corners);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.Indices);
    // Bytes are handed to the shader as 0..1, so 255 arrives as 1.0; floats go as they are.
    const auto attribute = [](unsigned place, int size, unsigned type, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Vertex, Place));
    attribute(1, 2, GL_FLOAT, offsetof(Vertex, Source));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, Color));
    attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, Look));
    glEnableVertexAttribArray(4);
    // The page is an unsigned integer in the shader, so it needs the call that doesn't convert to
    // float.
    glVertexAttribIPointer(4, 1, GL_UNSIGNED_INT, sizeof(Vertex), reinterpret_cast<const void*>(offsetof(Vertex, Page)));
    glEnable(GL_BLEND);
    // The colour is added as it is, because its alpha is already multiplied in; only what lies
    // behind is weakened.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Rows are packed without gaps. With the usual alignment of 4, a mask 5 texels wide would be
    // read as if each row took 8 bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);

    Picture allWhite(3, 3);
    std::ranges::fill(allWhite.Pixels, 255);
    const Texture white(std::move(allWhite));
    card.White = Upload(white);
    // The name belongs to card.White from here on. The local texture is left without one, so that
    // Forget has nothing to hand over for it.
    white._card.Set(0);

    for (std::size_t i = 0; i < card.Standard.size(); ++i) {
        // Makes programs for 1, 2, 4, 8 and 16 pages; ProgramOf works out the same index from the
        // number of pages.
        const Program standard = Link(StandardShade(1 << i), {});
        card.Standard[i] = standard.Name;
        card.Programs[standard.Name] = standard;
    }
}

void Graphics::Stop() {
    card.IsUp = false;
    card.Expected.clear();
    // The context goes with all that it holds.
    Refuse& refuse = GetRefuse();
    // The waiting names must not outlive their context: in the next one, the same numbers may
    // stand for other textures and programs.
    const std::lock_guard lock(refuse.Mutex);
    refuse.Textures.clear();
    refuse.Programs.clear();
}

// --- textures ---

// Less often than opening and closing a menu: nothing is read again and again.
static constexpr double SecondsToKeepWhole = 10;

// Gives the card's name for a texture and brings it there if needed. Whole is chosen if it was
// seen near within the last ten seconds, or if it can't be halved. A change to half happens at
// once; a change to whole only starts here, and the half is drawn until the texels are read. The
// caller must bind the result itself, as a texture that is already there isn't bound here.
unsigned Graphics::Upload(const Texture& texture) {
    const bool wantsWhole = Time::UnscaledNow() - texture._seenNearAt < SecondsToKeepWhole || !texture.CanBeHalf();
    if (texture._card) {
        if (wantsWhole && texture._copy == Texture::Copy::Half) ReadWhole(texture);
        else if (!wantsWhole && texture._copy == Texture::Copy::Whole) KeepHalf(texture);
        return texture._card.Get();
    }
    const SlowFrames::Work work("taking to the card", texture.Key());
    unsigned name;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    std::vector<std::uint8_t> texels = texture.TakeTexels();
    const int width = texture.Width(), height = texture.Height();
    if (texture.Kind() == TextureKind::Mask) {
        // One byte for each texel, which the swizzle repeats in all four channels. So a mask reads
        // as white already multiplied by its alpha, and the corner's colour tints it.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, texels.data());
        for (const unsigned channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
        SetTextureSettings(texture, false);
    } else {
        // Other kinds keep their channels as they are, since their numbers needn't be colours.
        if (texture.Kind() == TextureKind::Color) MultiplyByAlpha(texels);
        // One smaller copy keeps small pictures calm. Another one would mix in what lies beside them on their page.
        const bool hasSmallerCopy =
            texture.Kind() == TextureKind::Color && texture.Filter() == TextureFilter::Smooth && width > 1 && height > 1;
        // Told beforehand how much room it needs, the driver neither takes more nor moves it all again.
        glTexStorage2D(GL_TEXTURE_2D, hasSmallerCopy ? 2 : 1, GL_RGBA8, wantsWhole ? width : width / 2, wantsWhole ? height : height / 2);
        if (wantsWhole) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, texels.data());
        if (hasSmallerCopy) {
            const auto half = HalfOf(texels, width, height);
            // What is the second level of a whole texture is the first level of a half one. Of
            // 1024 x 512, the whole form stores that and 512 x 256; the half form stores 512 x 256
            // and an unfilled 256 x 128, a quarter of the room.
            glTexSubImage2D(GL_TEXTURE_2D, wantsWhole ? 1 : 0, 0, 0, width / 2, height / 2, GL_RGBA, GL_UNSIGNED_BYTE, half.data());
        }
        if (wantsWhole) SetTextureSettings(texture, hasSmallerCopy);
        else SetHalfSettings(texture);
    }
    texture._card.Set(name);
    texture._copy = wantsWhole ? Texture::Copy::Whole : Texture::Copy::Half;
    return texture._card.Get();
}

// Copies the smaller level into a texture of its own without leaving the card, so nothing is read
// from disk or sent again. It needs a whole texture that has such a second level.
void Graphics::KeepHalf(const Texture& texture) {
    const unsigned whole = texture._card.Get();
    unsigned reader, half;
    glGenFramebuffers(1, &reader);
    // Only the reading side is bound. Upload can get here in the middle of Draw, whose target has
    // to stay bound for drawing.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, whole, 1);
    glGenTextures(1, &half);
    glBindTexture(GL_TEXTURE_2D, half);
    glTexStorage2D(GL_TEXTURE_2D, 2, GL_RGBA8, texture.Width() / 2, texture.Height() / 2);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, texture.Width() / 2, texture.Height() / 2);
    SetHalfSettings(texture);
    glDeleteFramebuffers(1, &reader);
    // Calls already given to the card with the old texture are still carried out; OpenGL keeps its
    // contents until then.
    glDeleteTextures(1, &whole);
    texture._card.Set(half);
    texture._copy = Texture::Copy::Half;
}

// Reads the texels again in a job while the half stays in use. The job's functions hold a shared
// pointer, so the texture lives until they are done; one that no shared pointer owns can't be held
// like this and stays half.
void Graphics::ReadWhole(const Texture& texture) {
    const auto lasting = std::dynamic_pointer_cast<const Texture>(texture.weak_from_this().lock());
    if (!lasting) return;
    // Marked before the job starts: Upload, which sees the texture again in each frame, then
    // doesn't order a second reading.
    texture._copy = Texture::Copy::HalfUntilRead;
    JobPool::Run([lasting] { lasting->Read(); },
        [lasting] {
            // If reading brought no picture, the half remains on the card and in use.
            if (!lasting->_picture) return;
            // Forget takes the name from the texture, so it has to come before the name is set to
            // 0.
            Forget(*lasting);
            lasting->_card.Set(0);  // drawn next, it is taken to the card anew
        });
}

// Has the textures of a list that isn't drawn yet read and uploaded ahead of time. Those already
// on the card, already waiting, or without _read are passed over.
void Graphics::Expect(DrawList& list, const Matrix& view, const Rect& viewport) {
    if (!card.IsUp) return;
    const bool wasIdle = card.Expected.empty();
    for (const DrawList::Part& part : list.Sorted()) {
        if (!part.Picture || part.Picture->_card || !part.Picture->_read) continue;
        // Noted before the upload, so that Upload knows whether the whole texture is wanted or its
        // half will do.
        NoteWhatIsNear(part.Picture, {&list.Vertices()[part.First * 4], part.Count * 4}, view, viewport.Size());
        const auto lasting = std::dynamic_pointer_cast<const Texture>(part.Picture->weak_from_this().lock());
        if (lasting && std::ranges::find(card.Expected, lasting) == card.Expected.end()) card.Expected.push_back(lasting);
    }
    // A queue that wasn't empty has a reading under way, which goes on to the new entries by
    // itself. Starting another would read the front twice.
    if (wasIdle) ReadNextExpected();
}

// Reads one texture at a time: the job reads the front, then it is uploaded and taken off, and the
// next one starts. The texture stays in the queue while it is read, which is how Expect knows that
// work is going on.
void Graphics::ReadNextExpected() {
    if (card.Expected.empty()) return;
    JobPool::Run(
        [texture = card.Expected.front()] {
            // Draw may have brought it to the card while it waited; the same is asked again before
            // uploading.
            if (!texture->_card) texture->Read();
        },
        [] {
            if (card.Expected.empty()) return;  // the card was closed meanwhile
            const auto texture = card.Expected.front();
            card.Expected.pop_front();
            if (!texture->_card) Upload(*texture);
            ReadNextExpected();
        });
}

// Notes the time if at least one quad shows the texture large enough to need it whole. Corners
// come in fours. Two edges from the first corner are measured in texels and in pixels: 200 texels
// over 100 pixels are 2 for each pixel, more than 1.5, so the half will do; over 150 pixels they
// are 1.33, which counts as near.
void Graphics::NoteWhatIsNear(const Texture* texture, std::span<const Vertex> corners, const Matrix& view, Vector2 pixels) {
    // From so many texels a pixel on, a picture's half looks like the whole.
    static constexpr float TexelsFromAfar = 1.5f;
    if (!texture || texture->_seenNearAt == Time::UnscaledNow() || !texture->CanBeHalf()) return;
    // The view maps to -1..1, a range of 2, so half the viewport's size turns its axes into
    // pixels.
    const Vector2 size = texture->Size(), across = Vector2(view.X) * pixels * 0.5f, up = Vector2(view.Y) * pixels * 0.5f;
    for (std::size_t first = 0; first < corners.size(); first += 4) {
        const Vertex& from = corners[first];
        const auto isSmall = [&](const Vertex& to) {
            const Vector2 way = to.Place - from.Place, texels = (to.Source - from.Source) * size;
            // Squares are compared to save the roots, hence the limit is squared too.
            return texels.SquaredLength() > TexelsFromAfar * TexelsFromAfar * (across * way.X + up * way.Y).SquaredLength();
        };
        // A quad counts as near only if neither edge is small.
        if (isSmall(corners[first + 1]) || isSmall(corners[first + 3])) continue;
        texture->_seenNearAt = Time::UnscaledNow();
        return;
    }
}

// Puts the textures of an array into the layers of one card texture, with smaller copies made by
// HalfOf. Each must have the width and height of the array.
unsigned Graphics::Upload(const TextureArray& array) {
    if (array._card) return array._card.Get();
    unsigned name;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D_ARRAY, name);
    const int width = array.Width(), height = array.Height();
    // The last level is the one where the shorter side is 1: for 64 x 256 that is level 6, with 1
    // x 4. One more halving would leave nothing.
    const int smallest = std::bit_width(static_cast<unsigned>(std::min(width, height))) - 1;
    for (int level = 0; level <= smallest; ++level)
        glTexImage3D(GL_TEXTURE_2D_ARRAY, level, GL_RGBA8, width >> level, height >> level, static_cast<int>(array.Textures().size()), 0,
            GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    // Without this the card would expect levels down to 1 x 1, and take an array that isn't square
    // for incomplete.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, smallest);
    int layer = 0;
    for (const auto& texture : array.Textures()) {
        std::vector<std::uint8_t> texels = texture->TakeTexels();
        MultiplyByAlpha(texels);
        for (int level = 0; level <= smallest; ++level) {
            // Each level is made from the one before, so the size given is that of the level
            // above.
            if (level > 0) texels = HalfOf(texels, width >> (level - 1), height >> (level - 1));
            glTexSubImage3D(
                GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, width >> level, height >> level, 1, GL_RGBA, GL_UNSIGNED_BYTE, texels.data());
        }
        ++layer;
    }
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    array._card.Set(name);
    return name;
}

// Sends changed rows only. A texture that isn't on the card needs nothing, as Upload will take it
// with all its rows. For a mask 100 wide, ten rows are 1000 bytes; with four channels they are
// 4000.
void Graphics::UpdateRows(const Texture& texture, int first, int count) {
    if (!card.IsUp || !texture._card) return;
    if (texture.Kind() == TextureKind::Color) {
        Forget(texture);
        return texture._card.Set(0);  // drawn next, it is taken to the card anew, with its smaller copy
    }
    const bool isMask = texture.Kind() == TextureKind::Mask;
    std::vector<std::uint8_t> texels(texture._picture->At(0, first),
        texture._picture->At(0, first) + static_cast<std::size_t>(count) * texture.Width() * (isMask ? 1 : 4));
    glBindTexture(GL_TEXTURE_2D, texture._card.Get());
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, texture.Width(), count, isMask ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, texels.data());
}

// Only queues the name, so it may be called on any thread, and what the current frame still draws
// keeps its texture. The texture's own record isn't changed: whoever goes on using it must set
// that to 0.
void Graphics::Forget(const Texture& texture) {
    if (!texture._card) return;
    Refuse& refuse = GetRefuse();
    const std::lock_guard lock(refuse.Mutex);
    refuse.Textures.push_back(texture._card.Get());
}

void Graphics::Forget(const Shader& shader) {
    Refuse& refuse = GetRefuse();
    const std::lock_guard lock(refuse.Mutex);
    // A shader that failed to link borrows a standard program, which others still need and which
    // mustn't be deleted with it.
    for (const auto& [keywords, program] : shader._programs)
        if (program && std::ranges::find(card.Standard, program.Get()) == card.Standard.end()) refuse.Programs.push_back(program.Get());
}

// Makes the texture, its frame buffer and, if asked for, a buffer for depth. The new frame buffer
// is left bound.
void Graphics::Create(const RenderTexture& texture) {
    if (!card.IsUp) return;
    unsigned name;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture.Width(), texture.Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    SetTextureSettings(texture, false);
    texture._card.Set(name);
    glGenFramebuffers(1, &texture._frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, texture._frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    if (texture.Depth() != RenderTexture::DepthFormat::None) {
        const bool hasStencil = texture.Depth() == RenderTexture::DepthFormat::Bits24AndStencil8;
        glGenRenderbuffers(1, &texture._depthBuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, texture._depthBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, hasStencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, texture.Width(), texture.Height());
        glFramebufferRenderbuffer(
            GL_FRAMEBUFFER, hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, texture._depthBuffer);
    }
    const unsigned state = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    // An unusable target is logged, not thrown, so the frame goes on.
    if (state != GL_FRAMEBUFFER_COMPLETE)
        Log::Error("the graphics card can't draw into a texture of {0} x {1}: {2}", texture.Width(), texture.Height(), state);
    // Fresh memory on the card holds anything at all, so it starts out transparent.
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

// Deletes at once instead of through the waiting list, so it belongs on the main thread. Deleting
// the name 0 does nothing, which covers targets without a depth buffer.
void Graphics::Release(const RenderTexture& texture) {
    if (!card.IsUp) return;
    glDeleteFramebuffers(1, &texture._frameBuffer);
    glDeleteRenderbuffers(1, &texture._depthBuffer);
    const unsigned name = texture._card.Get();
    glDeleteTextures(1, &name);
    texture._card.Set(0);
    texture._frameBuffer = texture._depthBuffer = 0;
}

// --- drawing ---

unsigned Graphics::ProgramOf(const Material* material, std::size_t pages) {
    // The width in bits of one less than the count is the index: 1 page gives 0, 2 give 1, 4 give
    // 2, 8 give 3 and 16 give 4. The count must be a power of two, which Call::SortPages sees to.
    if (!material || !material->_shader) return card.Standard[static_cast<std::size_t>(std::bit_width(pages - 1))];
    const Shader& shader = *material->_shader;
    // Each set of keywords has its own program, linked when it is first drawn with.
    CardName& name = shader._programs[material->_keywords];
    if (name) return name.Get();
    // Set before linking: if that throws, the shader keeps the standard look, and the error is
    // logged once instead of in every frame.
    name.Set(card.Standard[0]);
    try {
        const Program program = Link(shader.Code(), material->_keywords);
        card.Programs[program.Name] = program;
        name.Set(program.Name);
    } catch (const std::exception& error) {
        Log::Error("the shader {0} can't be used:\n{1}", shader.Key(), error.what());
    }
    return name.Get();
}

namespace {

using Sources = std::array<const ShaderValues*, 3>;

// The numbers are always floats; the type that the shader declared decides how many are sent.
// Whole numbers and switches take the first one as an integer.
void SetValue(const Program::Value& value, const ShaderValues::Numbers& numbers) {
    switch (value.Type) {
        case GL_FLOAT: glUniform1f(value.Place, numbers[0]); break;
        case GL_FLOAT_VEC2: glUniform2fv(value.Place, 1, numbers.data()); break;
        case GL_FLOAT_VEC3: glUniform3fv(value.Place, 1, numbers.data()); break;
        case GL_FLOAT_VEC4: glUniform4fv(value.Place, 1, numbers.data()); break;
        default: glUniform1i(value.Place, static_cast<int>(numbers[0])); break;
    }
}

}

// Sets all that a call needs apart from its pages, which Draw binds.
void Graphics::UseMaterial(const Material* material, const ShaderValues* values, const Matrix& view, std::size_t pages) {
    const Program& program = card.Programs.at(ProgramOf(material, pages));
    glUseProgram(program.Name);
    // The matrix goes over by rows: x on the screen is X.X * x + Y.X * y + Origin.X, the dot
    // product in the vertex shader.
    glUniform3f(program.ViewX, view.X.X, view.Y.X, view.Origin.X);
    glUniform3f(program.ViewY, view.X.Y, view.Y.Y, view.Origin.Y);
    // Starts again from 0 each hour, since a float grows coarse with size: just below 3600 its
    // steps are still about 0.00024 seconds.
    glUniform1f(program.Time, static_cast<float>(std::fmod(Time::Now(), 3600.0)));

    // The first source that knows a value wins: those of the single thing, then the material's,
    // then the global ones.
    const Sources sources{values, material, &ShaderValues::Global()};
    for (const Program::Value& value : program.Values) {
        ShaderValues::Numbers numbers{};
        // Used if no source has the value: a texture is neither scaled nor shifted, the colour is
        // white, and everything else is 0.
        if (!value.ScaledTexture.empty()) numbers = {1, 1, 0, 0};
        if (value.Name == "_Color") numbers = {1, 1, 1, 1};
        for (const ShaderValues* source : sources)
            if (source && source->FindNumbers(value.Name, value.ScaledTexture, numbers)) break;
        SetValue(value, numbers);
    }
    for (std::size_t unit = program.PageCount; unit < program.Textures.size(); ++unit) {
        const Texture* texture = nullptr;
        for (const ShaderValues* source : sources)
            if (source && !texture) texture = source->TextureOf(program.Textures[unit]).Texture.Get();
        if (texture) texture->_seenNearAt = Time::UnscaledNow();  // only the shader knows how large it shows it
        // The unit is chosen first, since an upload binds the texture too.
        glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
        if (const auto* array = dynamic_cast<const TextureArray*>(texture)) glBindTexture(GL_TEXTURE_2D_ARRAY, Upload(*array));
        else glBindTexture(GL_TEXTURE_2D, texture ? Upload(*texture) : card.White);
    }
    glActiveTexture(GL_TEXTURE0);
}

namespace {

// Neighbours that the card draws in one go.
struct Call {
    const Engine::Material* Material;
    const ShaderValues* Values;
    // A null page stands for plain white. Entries from PageCount on are not set and mustn't be
    // read.
    std::array<const Texture*, 16> Pages;
    std::size_t PageCount = 0, PartCount = 0, QuadCount = 0;

    explicit Call(const DrawList::Part& part) : Material(part.Material), Values(part.Values) {}

    // A designer's shader has room for one page, the standard ones for 16. A full call still takes
    // a part whose page it already has.
    bool Takes(const DrawList::Part& part) const {
        if (part.Material != Material || part.Values != Values) return false;
        const std::size_t room = Material && Material->GetShader() ? 1 : Pages.size();
        return PageCount < room || PageOf(part) < PageCount;
    }
    // Only for parts that Takes has accepted, or for the first one; otherwise it could write past
    // the end of Pages.
    void Add(const DrawList::Part& part) {
        if (PageOf(part) == PageCount) Pages[PageCount++] = PictureOf(part);
        ++PartCount;
        QuadCount += part.Count;
    }
    // Pictures take the first units of the program and letters the last ones: see SetHalfSettings.
    void SortPages() {
        // Also rounds the number of pages up to one that a standard program exists for, filling
        // the gap with the first page. Picture A, letters L, picture B become A, B, A, L. This
        // moves pages, so PageOf gives final numbers only afterwards.
        const auto first = Pages.begin(), end = first + PageCount;
        const auto letters =
            std::stable_partition(first, end, [](const Texture* page) { return !page || page->Kind() != TextureKind::Mask; });
        PageCount = std::bit_ceil(PageCount);
        std::fill(letters, std::move_backward(letters, end, first + PageCount), Pages[0]);
    }
    // Gives PageCount if the page isn't there yet.
    std::size_t PageOf(const DrawList::Part& part) const {
        return static_cast<std::size_t>(std::find(Pages.begin(), Pages.begin() + PageCount, PictureOf(part)) - Pages.begin());
    }
    // The number of pages matters because it chooses the standard program. The pages themselves
    // needn't be alike, as they are bound for each call anyway.
    bool IsSetUpLike(const Call& other) const {
        return Material == other.Material && Values == other.Values && PageCount == other.PageCount;
    }

private:
    // A part without a picture falls back on its material's main texture, and without that on
    // white.
    static const Texture* PictureOf(const DrawList::Part& part) {
        return part.Picture ? part.Picture : part.Material ? part.Material->MainTexture().Get() : nullptr;
    }
};
// Kept between draws to reuse its memory, so Draw mustn't be entered again while it runs.
std::vector<Call> calls;

}

// Goes over the parts twice. The first pass only forms the calls; the second copies the corners,
// since the page written into each is known only when its call is complete and sorted. The calls
// are made after that.
void Graphics::Draw(DrawList& list, const Matrix& view, const RenderTexture& target, const Rect& viewport) {
    if (!card.IsUp || list.IsEmpty() || !target.IsWatched()) return;
    target.Create();
    glBindFramebuffer(GL_FRAMEBUFFER, target._frameBuffer);
    glViewport(
        static_cast<int>(viewport.X), static_cast<int>(viewport.Y), static_cast<int>(viewport.Width), static_cast<int>(viewport.Height));

    // The corners go to the card in drawing order, so that neighbours are neighbours there too.
    const auto parts = list.Sorted();
    const std::vector<Vertex>& corners = list.Vertices();
    const auto size = static_cast<GLsizeiptr>(corners.size() * sizeof(Vertex));
    ServeQuads(corners.size() / 4);
    // Asking for new room without contents lets the card go on reading the corners of the draw
    // before, instead of making this one wait.
    glBufferData(GL_ARRAY_BUFFER, size, nullptr, GL_STREAM_DRAW);
    auto* to = static_cast<Vertex*>(glMapBufferRange(GL_ARRAY_BUFFER, 0, size, GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT));
    if (!to) throw Error("the graphics card has no room for what shall be drawn");
    calls.clear();
    for (const DrawList::Part& part : parts) {
        if (calls.empty() || !calls.back().Takes(part)) calls.emplace_back(part);
        calls.back().Add(part);
        NoteWhatIsNear(part.Picture, {&corners[part.First * 4], part.Count * 4}, view, viewport.Size());
    }
    auto part = parts.begin();
    for (Call& call : calls) {
        call.SortPages();
        for (const auto end = part + call.PartCount; part != end; ++part) {
            const auto page = static_cast<std::uint32_t>(call.PageOf(*part));
            const Vertex* from = &corners[part->First * 4];
            for (const Vertex* last = from + part->Count * 4; from != last; ++from, ++to) {
                *to = *from;
                to->Page = page;
            }
        }
    }
    // The card can't draw from a buffer that is still mapped.
    glUnmapBuffer(GL_ARRAY_BUFFER);

    // Counts quads already drawn. After 10 of them the next call starts at byte 10 * 6 * 4 = 240
    // of the indices, which fits because the corners lie in the order of the calls.
    std::size_t first = 0;
    const Call* previous = nullptr;
    for (const Call& call : calls) {
        // Program and values stay set from the call before if it was set up alike. The first call
        // of each Draw sets them anew, as the view may be another.
        if (!previous || !previous->IsSetUpLike(call)) UseMaterial(call.Material, call.Values, view, call.PageCount);
        for (std::size_t page = 0; page < call.PageCount; ++page) {
            // The unit is chosen first, since an upload binds the texture too.
            glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(page));
            glBindTexture(GL_TEXTURE_2D, call.Pages[page] ? Upload(*call.Pages[page]) : card.White);
        }
        glActiveTexture(GL_TEXTURE0);
        glDrawElements(GL_TRIANGLES, static_cast<int>(call.QuadCount * 6), GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(first * 6 * sizeof(std::uint32_t)));
        ++card.DrawCalls;
        first += call.QuadCount;
        previous = &call;
    }
}

// Clearing ignores the viewport, so the scissor limits it to the area. It is switched off again at
// once, or it would cut off later drawing too. The colour is multiplied by alpha like everything
// else in a target.
void Graphics::Clear(const RenderTexture& target, const Rect& area, const Color& color) {
    if (!card.IsUp || !target.IsWatched()) return;
    target.Create();
    glBindFramebuffer(GL_FRAMEBUFFER, target._frameBuffer);
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(area.X), static_cast<int>(area.Y), static_cast<int>(area.Width), static_cast<int>(area.Height));
    glClearColor(color.R * color.A, color.G * color.A, color.B * color.A, color.A);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
}

// Draws one quad from -1 to 1, which covers the whole target. Blending is off so that the source
// replaces what was there, alpha included, and on again afterwards, as other drawing relies on it.
void Graphics::Copy(const Texture& source, const RenderTexture& target, const Material* material) {
    if (!card.IsUp) return;
    if (dynamic_cast<const RenderTexture*>(&source)) Camera::DrawAllOwed();  // it may be what a camera owes
    DrawList list;
    list.SetMaterial(material);
    list.AddQuad(&source, {-1, -1, 2, 2}, {0, 0, 1, 1}, Color::White);
    const Rect whole{0, 0, static_cast<float>(target.Width()), static_cast<float>(target.Height())};
    glDisable(GL_BLEND);
    Draw(list, {}, target, whole);
    glEnable(GL_BLEND);
}

// Waits until the card has finished drawing the source, so it is slow. The rows come from the
// bottom up, with colours still multiplied by alpha.
Picture Graphics::Read(const RenderTexture& source) {
    Picture picture(source.Width(), source.Height());
    if (!card.IsUp) return picture;
    Camera::DrawAllOwed();
    source.Create();
    glBindFramebuffer(GL_FRAMEBUFFER, source._frameBuffer);
    glReadPixels(0, 0, picture.Width, picture.Height, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    return picture;
}

// Lets the driver free what it keeps for compiling. Linking still works afterwards, but may have
// to load it again.
void Graphics::ReleaseCompiler() {
    if (card.IsUp) glReleaseShaderCompiler();
}

// Blocks until the card has carried out all calls given so far.
void Graphics::Finish() {
    if (card.IsUp) glFinish();
}

// Scales the picture into its place in the window, whose frame buffer is 0. If it doesn't fill the
// window, the rest is painted black first, or old contents would stay there.
void Graphics::ShowInWindow(const RenderTexture& picture, const Rect& place, Vector2 windowSize) {
    if (!card.IsUp) return;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    if (place.Size() != windowSize) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture._frameBuffer);
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), static_cast<int>(place.X), static_cast<int>(place.Y),
        static_cast<int>(place.Right()), static_cast<int>(place.Top()), GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

// Deletes what was let go since the last frame, now that no call of this one still has to be made
// with it. The lock is held throughout, so that no other thread adds a name between deleting and
// emptying the lists.
void Graphics::EndFrame() {
    if (!card.IsUp) return;
    Refuse& refuse = GetRefuse();
    const std::lock_guard lock(refuse.Mutex);
    glDeleteTextures(static_cast<int>(refuse.Textures.size()), refuse.Textures.data());
    for (const unsigned program : refuse.Programs) {
        glDeleteProgram(program);
        card.Programs.erase(program);
    }
    refuse.Textures.clear();
    refuse.Programs.clear();
    // Asks once each frame, so an error is noticed here but may come from any call since the last
    // time.
    if (const unsigned error = glGetError(); error != GL_NO_ERROR) Log::Error("the graphics card refused a call: {0}", error);
}

}
