#include "content/catalogue/sticker_books_informer.h"

namespace content {

LevelDataPtr StickerBooksInformer::LevelOf(const std::string& stickerBookId) {
    auto info = _catalogue.GetInfo(stickerBookId);
    return info ? _levels.TryGetLevelData(*info) : nullptr;
}

std::optional<StickerInitializeData> StickerBooksInformer::GetStickerInitializeData(
    const std::string& stickerBookId, int stickerIndex) {
    if (!_catalogue.IsContains(stickerBookId) || GetRepository(stickerBookId).IsStickerBookComplete())
        return {};
    auto level = LevelOf(stickerBookId);
    if (!level) return {};
    const auto& stickers = level->StickersMergeData.StickersInitializeData;
    if (stickerIndex < 0 || size_t(stickerIndex) >= stickers.size()) return {};
    return stickers[size_t(stickerIndex)];
}

int StickerBooksInformer::GetStickersCount(const std::string& stickerBookId) {
    auto level = LevelOf(stickerBookId);
    return level ? int(level->StickersMergeData.StickersInitializeData.size()) : 0;
}

std::string StickerBooksInformer::GetLevelName(const std::string& stickerBookId) {
    auto info = GetInfo(stickerBookId);
    return info ? info->LevelName : "";
}

EmitterSettings StickerBooksInformer::GetEmitterSettings(const std::string& stickerBookId) {
    auto info = GetInfo(stickerBookId);
    return info ? info->EmitterSettings : EmitterSettings{};
}

void StickerBooksInformer::GetPreview(const std::string& stickerBookId,
                                      engine::Sprite PreviewBundleInfo::*picture, SpriteReceiver callback) {
    if (!callback) return;
    _previews.GetInfo(GetInfo(stickerBookId),
                      [=](const PreviewBundleInfo& preview) { callback(preview.*picture); });
}

void StickerBooksInformer::GetIcon(const std::string& stickerBookId, SpriteReceiver callback) {
    GetPreview(stickerBookId, &PreviewBundleInfo::Icon, std::move(callback));
}
void StickerBooksInformer::GetWhitePreview(const std::string& stickerBookId, SpriteReceiver callback) {
    GetPreview(stickerBookId, &PreviewBundleInfo::White, std::move(callback));
}
void StickerBooksInformer::GetColorPreview(const std::string& stickerBookId, SpriteReceiver callback) {
    GetPreview(stickerBookId, &PreviewBundleInfo::Color, std::move(callback));
}

void StickerBooksInformer::Unload(const std::string& stickerBookId) {
    if (auto info = GetInfo(stickerBookId)) _levels.Unload(info->BundleName);
}

engine::Sprite StickerBooksInformer::GetWhiteBackground(const std::string& stickerBookId) {
    auto level = LevelOf(stickerBookId);
    return level ? level->StickerBookData.BackgroundInfo->WhiteAndBlackBorder : nullptr;
}

std::shared_ptr<StickerBookAnalyticRepository> StickerBooksInformer::GetStickerBookAnalyticRepository(
    const std::string& stickerBookId) {
    auto& repository = _analytics[stickerBookId];
    if (!repository) repository = std::make_shared<StickerBookAnalyticRepository>(stickerBookId);
    return repository;
}

void StickerBooksInformer::SaveAllStickerBookAnalyticRepositories() {
    for (const auto& [id, repository] : _analytics) repository->Save();
}

}  // namespace content
