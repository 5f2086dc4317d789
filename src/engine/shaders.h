#pragma once

#include "engine/batch.h"

namespace engine {

/// Constants per corner, and how they are grouped into the shader's attributes 4, 5, ….
struct MaterialLayout {
    int constants;
    struct Group {
        int count;
        bool color;  ///< One packed colour instead of numbers.
    };
    std::initializer_list<Group> groups;
};
const MaterialLayout& LayoutOf(Material material);

/// Compiles the material's program. As a mask it draws only where the picture is solid.
unsigned BuildProgram(Material material, bool asMask);

}  // namespace engine
