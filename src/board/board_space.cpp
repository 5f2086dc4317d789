#include "board/board_space.h"

#include <algorithm>
#include <functional>
#include <glm/geometric.hpp>

#include "board/groups.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/view.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/hints/universal_hint_system.h"

namespace board {

using namespace engine;

namespace {

/// A sticker without a size also takes a place.
constexpr float SmallestStep = 0.01f;
/// New stickers begin their fall up to so far above the screen.
constexpr float SpawnHeight = 3;

bool Rests(Vec2 velocity) {
    constexpr float RestingSquaredSpeed = 1;
    return glm::dot(velocity, velocity) < RestingSquaredSpeed;
}

}  // namespace

std::vector<Vec2> SpawnRows::Row(float size, float offset) const {
    const float half = std::max(size * 0.5f, SmallestStep);
    std::vector<Vec2> row;
    for (float x = left + half; x + half <= right + 1e-4f; x += half) row.push_back({x, top + offset});
    if (row.empty()) row.push_back({(left + right) * 0.5f, top + offset});
    return row;
}

Vec2 SpawnRows::FindPlace(float size, Random& random, const Test& isFree, const Test& leadsToRoom) const {
    const float half = std::max(size * 0.5f, SmallestStep);
    for (float offset = half;; offset += half) {
        std::vector<Vec2> row = Row(size, offset);
        random.Shuffle(row);
        std::erase_if(row, std::not_fn(isFree));
        if (row.empty()) continue;
        auto best = std::ranges::find_if(row, leadsToRoom);
        return best == row.end() ? row.front() : *best;
    }
}

std::vector<Box> FullnessCells(const Box& area) {
    constexpr float Cell = 0.25f;
    const float width = area.Size().x;
    const int count = std::max(1, int(width / Cell));
    std::vector<Box> cells;
    for (int i = 0; i < count; ++i)
        cells.push_back(Box::Around({area.min.x + width / float(count) * (float(i) + 0.5f), area.max.y},
                                    {width / float(count), Cell}));
    return cells;
}

bool IsTaken(const std::vector<Vec2>& velocities, const std::vector<Vec2>& velocitiesAbove) {
    return std::ranges::all_of(velocities, Rests) &&
           (!velocities.empty() || std::ranges::any_of(velocitiesAbove, Rests));
}

bool CoreCanEmitInformer::CanEmit() {
    if (!IsNoSpace()) return true;
    if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Not enough space");
    return false;
}

bool CoreCanEmitInformer::IsNoSpace() {
    if (NeverFull == &_board) return false;
    if (IsNoSpace(1)) return true;
    std::vector<Body*> bodies;
    auto velocitiesIn = [&](const Box& box) {
        Physics::OverlapBox(box.Center(), box.Size(), 0, Groups::Stickers, bodies);
        std::vector<Vec2> velocities;
        for (const Body* body : bodies) velocities.push_back(body->Velocity());
        return velocities;
    };
    // What is still falling must come to rest below the emitters, where it can be reached.
    constexpr float Headroom = 1;
    Box area = _board.Area();
    area.max.y -= Headroom;
    return std::ranges::all_of(FullnessCells(area), [&](const Box& cell) {
        const Box above{{cell.min.x, cell.max.y}, {cell.max.x, View::World().max.y}};
        if (IsTaken(velocitiesIn(cell), velocitiesIn(above))) return true;
        // Beside a wall and over an icon there is no room, though no sticker lies there.
        const Box column{cell.min, above.max};
        if (Physics::OverlapBox(column.Center(), column.Size(), 0, Groups::Walls, bodies) > 0) return true;
        // Where the heap is nearly up, the room belongs to the sticker that is falling into it.
        const Box fall{cell.min, above.max + Vec2(0, SpawnHeight)};
        const Box below{cell.min - Vec2(0, Headroom), cell.max};
        return !velocitiesIn(fall).empty() && std::ranges::any_of(velocitiesIn(below), Rests);
    });
}

bool CoreCanEmitInformer::IsNoSpace(float percent) {
    // The rest are the gaps between stickers.
    constexpr float MostCovered = 0.75f;
    return _board.CoveredPart() >= MostCovered * percent;
}

bool CoreCanEmitInformer::IsNoMerge() {
    return !_board.Stickers().TryFindMerge().first;
}

}  // namespace board
