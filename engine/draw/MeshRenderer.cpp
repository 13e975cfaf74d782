/*
 * Measures flat meshes and hands them to the draw list as triangles in world space. The Mesh
 * constructor works out the bounds once; Bounds turns them into a world rectangle, while Paint
 * moves the corners themselves. Both go through Shape, so a renderer without a mesh is measured
 * and drawn as the same shared square.
 */
#include "engine/draw/MeshRenderer.h"

#include "engine/draw/DrawList.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::MeshRenderer, Engine::Renderer)
END

namespace Engine {

Mesh::Mesh(std::vector<Corner> corners, std::vector<int> triangles) : _corners(std::move(corners)), _triangles(std::move(triangles)) {
    // Without corners there is no first place to start from, and _bounds keeps its initial value.
    if (_corners.empty()) return;
    Vector2 low = _corners[0].Place, high = low;
    for (const Corner& corner : _corners) {
        low = {std::min(low.X, corner.Place.X), std::min(low.Y, corner.Place.Y)};
        high = {std::max(high.X, corner.Place.X), std::max(high.Y, corner.Place.Y)};
    }
    _bounds = {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

const Asset<Mesh>& Mesh::Square() {
    static const Asset<Mesh> square(std::make_shared<Mesh>(
        std::vector<Corner>{{{-0.5f, -0.5f}, {0, 0}}, {{0.5f, -0.5f}, {1, 0}}, {{0.5f, 0.5f}, {1, 1}}, {{-0.5f, 0.5f}, {0, 1}}},
        std::vector<int>{0, 1, 2, 0, 2, 3}));
    return square;
}

const Asset<Mesh>& MeshRenderer::Shape() const { return _shape ? _shape : Mesh::Square(); }

Rect MeshRenderer::Bounds() const { return ToWorld(Owner(), Shape()->Bounds()); }

void MeshRenderer::Paint(DrawList& list, const Engine::Color& color) const {
    const Mesh& shape = *Shape();
    const Matrix& matrix = Owner().LocalToWorld();
    const Vertex::Bytes bytes = Vertex::ToBytes(color);
    const auto corner = [&](int triangle, int number) -> Vertex {
        const Mesh::Corner& from =
            shape.Corners()[static_cast<std::size_t>(shape.Triangles()[static_cast<std::size_t>(triangle * 3 + number)])];
        return {matrix.Point(from.Place), from.Source, bytes};
    };
    // Whole triangles are counted: seven numbers give two, and the last number is left out.
    for (int i = 0; i < static_cast<int>(shape.Triangles().size()) / 3; ++i)
        list.AddTriangle(MaterialPicture(), {corner(i, 0), corner(i, 1), corner(i, 2)});
}

}
