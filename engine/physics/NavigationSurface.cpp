/*
 * Lays a grid of square cells over the area of a collider and finds ways across it. Rebuild marks
 * cells as free or blocked; before it has run there are no cells, and FindPath passes the surface
 * over. FindPath picks a surface and calls Find, which moves both ends to free cells, tries the
 * straight line, then lets FindCells search from cell to cell and drops needless corners by
 * IsInSight. Changed scenery counts only after another Rebuild.
 */
#include "engine/physics/NavigationSurface.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>
#include <queue>

REFLECT(Engine::NavigationSurface, Engine::Component)
    FIELD(_area)
    FIELD(_obstacles)
    FIELD(_walkerRadius)
END

namespace Engine {

static constexpr float CellSize = 0.2f;
static std::vector<NavigationSurface*> surfaces;

void NavigationSurface::OnEnabled() { surfaces.push_back(this); }
void NavigationSurface::OnDisabled() { std::erase(surfaces, this); }

bool NavigationSurface::IsInArea(Vector2 point) const { return _area && _area->Contains(point); }

void NavigationSurface::RebuildAround(Vector2 center) {
    // This moves the whole object that carries the area, with whatever else is on it.
    if (_area) _area->Owner().SetPosition(center);
    Rebuild();
}

void NavigationSurface::Rebuild() {
    _isDirty = false;
    // Without an area or a world the surface stays without cells, so CellAt gives -1 for any
    // point.
    _columns = _rows = 0;
    _isBlocked.clear();
    PhysicsWorld* world = PhysicsWorld::Current();
    if (!_area || !world) return;

    const Rect area = _area->Bounds();
    _origin = area.Position();
    _columns = static_cast<int>(std::ceil(area.Width / CellSize));
    _rows = static_cast<int>(std::ceil(area.Height / CellSize));
    // All cells start blocked, then the area's shapes free theirs, then obstacles block again. The
    // order matters: cells of the grid outside a round or tilted area stay blocked, and an
    // obstacle wins over the area.
    _isBlocked.assign(static_cast<std::size_t>(_columns) * static_cast<std::size_t>(_rows), 1);
    const auto mark = [&](const Shape& shape, float reach, std::uint8_t isBlocked) {
        const Rect bounds = BoundsOf({shape});
        // Clamping keeps shapes that stick out of the grid from writing outside it. The right and
        // top ends get one more cell because they are exclusive: a shape ending at 0.5 reaches
        // cell 2, so the end is 3.
        const auto cell = [](float distance, int count) { return std::clamp(static_cast<int>(distance / CellSize), 0, count); };
        const int left = cell(bounds.X - reach - _origin.X, _columns),
                  right = cell(bounds.Right() + reach - _origin.X + CellSize, _columns);
        const int bottom = cell(bounds.Y - reach - _origin.Y, _rows), top = cell(bounds.Top() + reach - _origin.Y + CellSize, _rows);
        // A convex shape covers one stretch of each row: only its ends are looked for.
        for (int row = bottom; row < top; ++row) {
            const auto isInside = [&](int column) { return DistanceTo(shape, CenterOf(row * _columns + column)) <= reach; };
            // If no centre in the row is within reach, both ends meet and nothing is filled.
            int first = left, last = right;
            while (first < last && !isInside(first)) ++first;
            while (first < last && !isInside(last - 1)) --last;
            std::fill(_isBlocked.begin() + row * _columns + first, _isBlocked.begin() + row * _columns + last, isBlocked);
        }
    };
    for (const Shape& shape : _area->WorldShapes()) mark(shape, 0, 0);

    // Obstacles are read from the shapes kept by the world, so moves made since the last step must
    // be taken in first.
    world->TakeChanges();
    std::vector<Collider*> colliders;
    // Widened by the walker's radius, since scenery just outside the area still blocks cells
    // inside: with radius 0.3, a wall 0.1 beyond the edge blocks centres up to 0.2 within it.
    world->FindNear({area.X - _walkerRadius, area.Y - _walkerRadius, area.Width + 2 * _walkerRadius, area.Height + 2 * _walkerRadius},
        false, colliders);
    for (const Collider* collider : colliders) {
        const ColliderState& state = PhysicsWorld::StateOf(*collider);
        if (state.Body || collider == _area.Get() || !_obstacles.Contains(collider->Owner().Layer())) continue;
        // Obstacles grow by the walker's radius, so the search can treat the walker as a point.
        for (const Shape& shape : state.Shapes) mark(shape, _walkerRadius, 1);
    }
}

// --- cells ---

Vector2 NavigationSurface::CenterOf(int cell) const {
    // Cells are numbered row by row from the lower left. With 10 columns, cell 23 is column 3, row
    // 2, and its centre lies at the origin plus (0.7, 0.5).
    return _origin + Vector2{static_cast<float>(cell % _columns) + 0.5f, static_cast<float>(cell / _columns) + 0.5f} * CellSize;
}

int NavigationSurface::CellAt(Vector2 point) const {
    const Vector2 place = (point - _origin) / CellSize;
    // Written as a negation so that NaN also counts as outside. The right and top borders are
    // outside too, which keeps the index in range.
    if (!(place.X >= 0 && place.Y >= 0 && place.X < static_cast<float>(_columns) && place.Y < static_cast<float>(_rows))) return -1;
    return static_cast<int>(place.Y) * _columns + static_cast<int>(place.X);
}

bool NavigationSurface::IsFree(int column, int row) const {
    return column >= 0 && row >= 0 && column < _columns && row < _rows && !_isBlocked[static_cast<std::size_t>(row * _columns + column)];
}

int NavigationSurface::FreeCellNear(Vector2 point) const {
    const int cell = CellAt(point);
    if (cell >= 0 && !_isBlocked[static_cast<std::size_t>(cell)]) return cell;
    // Looks through the whole grid by straight distance, whatever walls stand between; of equally
    // near cells the first is kept.
    int nearest = -1;
    float least = std::numeric_limits<float>::max();
    for (int i = 0; i < static_cast<int>(_isBlocked.size()); ++i) {
        if (_isBlocked[static_cast<std::size_t>(i)]) continue;
        const float distance = (CenterOf(i) - point).SquaredLength();
        if (distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

// Every cell that the line passes through must be free.
bool NavigationSurface::IsInSight(Vector2 from, Vector2 to) const {
    const Vector2 start = (from - _origin) / CellSize, way = (to - from) / CellSize;
    int column = static_cast<int>(std::floor(start.X)), row = static_cast<int>(std::floor(start.Y));
    const Vector2 end = start + way;
    const int lastColumn = static_cast<int>(std::floor(end.X)), lastRow = static_cast<int>(std::floor(end.Y));
    const int stepX = way.X < 0 ? -1 : 1, stepY = way.Y < 0 ? -1 : 1;
    constexpr float Never = std::numeric_limits<float>::max();
    const float perColumn = way.X == 0 ? Never : 1 / std::abs(way.X), perRow = way.Y == 0 ? Never : 1 / std::abs(way.Y);
    // The part of a cell left until the first border: from 2.25 it is 0.75 to the right and 0.25
    // to the left.
    const auto firstBorder = [](float place, int step) { return step > 0 ? std::floor(place) + 1 - place : place - std::floor(place); };
    float nextColumn = way.X == 0 ? Never : firstBorder(start.X, stepX) * perColumn,
          nextRow = way.Y == 0 ? Never : firstBorder(start.Y, stepY) * perRow;
    // Counts the borders still to cross, so rounding can't make the walk run past the last cell.
    // From cell (0, 0) to (2, 1) there are 3 borders and 4 cells to check.
    for (int left = std::abs(lastColumn - column) + std::abs(lastRow - row);; --left) {
        if (!IsFree(column, row)) return false;
        if (left <= 0) return true;
        // Crosses whichever border comes first along the line; on a tie the row changes first, so
        // a line through a corner also needs the cell beside it to be free.
        if (nextColumn < nextRow) {
            column += stepX;
            nextColumn += perColumn;
        } else {
            row += stepY;
            nextRow += perRow;
        }
    }
}

// A*, in eight directions, never between two blocked cells.
std::vector<int> NavigationSurface::FindCells(int start, int goal) const {
    constexpr float Diagonal = 1.41421356f;
    constexpr float Unknown = std::numeric_limits<float>::max();
    // Most ways are short, and the surface is large: only what the last search has touched is cleared.
    static std::vector<float> costs;
    // These buffers are shared by all surfaces and keep their values between calls, so searches
    // must not run at the same time.
    static std::vector<int> origins, touched;
    for (const int cell : touched) costs[static_cast<std::size_t>(cell)] = Unknown;
    // The start is listed by hand, because its cost is set without passing the check that lists
    // the others.
    touched = {start};
    costs.resize(std::max(costs.size(), _isBlocked.size()), Unknown);
    origins.resize(costs.size());
    const int goalColumn = goal % _columns, goalRow = goal / _columns;
    const auto estimate = [&](int column, int row) {
        const auto x = static_cast<float>(std::abs(column - goalColumn)), y = static_cast<float>(std::abs(row - goalRow));
        // The cost if nothing were in the way: 5 columns and 2 rows make 3 straight and 2 diagonal
        // steps, about 5.83. It must not exceed the real cost, or the first way to reach the goal
        // might not be the shortest.
        return std::max(x, y) + (Diagonal - 1) * std::min(x, y);
    };
    struct Entry {
        float Total, Cost;
        int Cell;
        bool operator<(const Entry& other) const { return Total > other.Total; }  // the cheapest one comes first
    };
    std::priority_queue<Entry> open;
    costs[static_cast<std::size_t>(start)] = 0;
    origins[static_cast<std::size_t>(start)] = -1;
    open.push({0, 0, start});
    while (!open.empty()) {
        const Entry entry = open.top();
        open.pop();
        if (entry.Cell == goal) break;
        // The queue can't change an entry, so a cheaper way to a cell is pushed as another one;
        // the dearer entry is skipped here.
        if (entry.Cost > costs[static_cast<std::size_t>(entry.Cell)]) continue;
        const int column = entry.Cell % _columns, row = entry.Cell / _columns;
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                // A diagonal step needs both cells beside it to be free, so the way doesn't cut
                // the corner of an obstacle.
                if ((x == 0 && y == 0) || !IsFree(column + x, row + y) || !IsFree(column + x, row) || !IsFree(column, row + y)) continue;
                const int next = (row + y) * _columns + column + x;
                const float cost = entry.Cost + (x != 0 && y != 0 ? Diagonal : 1);
                if (cost >= costs[static_cast<std::size_t>(next)]) continue;
                if (costs[static_cast<std::size_t>(next)] == Unknown) touched.push_back(next);
                costs[static_cast<std::size_t>(next)] = cost;
                origins[static_cast<std::size_t>(next)] = entry.Cell;
                open.push({cost + estimate(column + x, row + y), cost, next});
            }
    }
    std::vector<int> cells;
    if (costs[static_cast<std::size_t>(goal)] == Unknown) return cells;
    // Follows the origins back from the goal; the start's -1 ends the loop. When start and goal
    // are one cell, the list holds just that cell.
    for (int cell = goal; cell >= 0; cell = origins[static_cast<std::size_t>(cell)]) cells.push_back(cell);
    std::reverse(cells.begin(), cells.end());
    return cells;
}

bool NavigationSurface::Find(Vector2 from, Vector2 to, NavigationPath& path) const {
    const int start = FreeCellNear(from), goal = FreeCellNear(to);
    if (start < 0 || goal < 0) return false;
    // The straight way counts only if neither end had to be moved to another cell.
    if (start == CellAt(from) && goal == CellAt(to) && IsInSight(from, to)) {
        path.Corners = {from, to};
        return true;
    }
    const std::vector<int> cells = FindCells(start, goal);
    if (cells.empty()) return false;
    std::vector<Vector2> way;
    for (const int cell : cells) way.push_back(CenterOf(cell));
    // Who stands closer to a wall than a walker can get steps away from it first.
    if (start == CellAt(from)) way.front() = from;
    else way.insert(way.begin(), from);
    if (goal == CellAt(to)) {
        if (way.size() > 1) way.back() = to;
        else way.push_back(to);
    }

    path.Corners = {from};
    std::size_t corner = start == CellAt(from) ? 0 : 1;
    // The start's own cell isn't free here, so a sight test from it would fail; the first free
    // cell is taken as a corner untested.
    if (corner == 1) path.Corners.push_back(way[1]);
    // From each corner, goes on to later points as long as they stay in sight, and keeps the last
    // one. A straight row of free cells thus shrinks to its two ends.
    while (corner + 1 < way.size()) {
        std::size_t next = corner + 1;
        while (next + 1 < way.size() && IsInSight(way[corner], way[next + 1])) ++next;
        path.Corners.push_back(way[next]);
        corner = next;
    }
    return true;
}

bool NavigationSurface::FindPath(Vector2 from, Vector2 to, NavigationPath& path) {
    path.Corners.clear();
    // The first enabled surface that holds both points decides; if it finds no way, the others
    // aren't asked.
    for (const NavigationSurface* surface : surfaces)
        if (surface->CellAt(from) >= 0 && surface->CellAt(to) >= 0) return surface->Find(from, to, path);
    return false;
}

}
