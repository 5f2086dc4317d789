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

std::vector<std::string> UnfinishedBooks(const ILevelConfigsContainer& books) {
    std::vector<std::string> ids;
    for (const std::string& id : books.GetIds(IdsKey::CoreAll))
        if (!books.GetRepository(id).IsStickerBookComplete() && !std::ranges::count(ids, id))
            ids.push_back(id);
    std::ranges::stable_partition(
        ids, [&books](const std::string& id) { return books.GetRepository(id).IsStickerBookOpened(); });
    return ids;
}

bool IsWithdrawn(const ILevelConfigsContainer& books, const std::string& id) {
    // The shipped catalogue doesn't know what a server has added.
    return !config::UseShippedOnly && !books.IsContains(id);
}

}  // namespace content
