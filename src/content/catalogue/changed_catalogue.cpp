#include "content/catalogue/changed_catalogue.h"

#include <algorithm>

#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"

namespace content {

bool IsNewcomer(const ILevelConfigsContainer& books) {
    return std::ranges::none_of(books.GetIds(IdsKey::CoreAll), [&books](const std::string& id) {
        return books.GetRepository(id).IsStickerBookComplete();
    });
}

bool IsWithdrawn(const ILevelConfigsContainer& books, const std::string& id) {
    // The shipped catalogue doesn't know what a server has added.
    return !config::UseShippedOnly && !books.IsContains(id);
}

}  // namespace content
