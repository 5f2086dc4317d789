/*
 * Keeps the one shared table of event kinds, made empty on first use, and picks out which sticker
 * books come in remote packs.
 */
#include "live/event_kind.h"

#include "content/catalogue/level_configs_container.h"

namespace live {

std::map<UniqueEventType, EventKind>& EventKinds() {
    static std::map<UniqueEventType, EventKind> kinds;
    return kinds;
}

std::vector<std::string> DownloadedBooks(const std::vector<std::string>& stickerBookIds) {
    std::vector<std::string> packs;
    for (const auto& id : stickerBookIds) {
        const auto book = content::Catalogue().GetInfo(id);
        // Unknown ids are skipped, and order and duplicates stay.
        if (book && book->Location == content::TypeLocation::Remote) packs.push_back(book->BundleName);
    }
    return packs;
}

}  // namespace live
