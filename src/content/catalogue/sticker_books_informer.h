#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "content/catalogue/level_configs_container.h"
#include "content/catalogue/level_data.h"
#include "content/packs/level_data_loader.h"
#include "content/packs/preview_loader.h"

namespace content {

/// Answers all questions about a book by its id, with neutral answers for an id that is not in the catalogue.
/// The book's stickers are only known while its content is loaded.
class IStickerBooksInformer : public frame::IService {
  public:
    using SpriteReceiver = std::function<void(const engine::Sprite&)>;

    /// Also none for a finished book.
    virtual std::optional<StickerInitializeData> GetStickerInitializeData(const std::string& stickerBookId,
                                                                          int stickerIndex) = 0;
    virtual int GetStickersCount(const std::string& stickerBookId) = 0;
    virtual std::string GetLevelName(const std::string& stickerBookId) = 0;
    virtual LevelInfoPtr GetInfo(const std::string& stickerBookId) = 0;
    virtual StickerBookRepository GetRepository(const std::string& stickerBookId) = 0;
    virtual EmitterSettings GetEmitterSettings(const std::string& stickerBookId) = 0;
    virtual int CalculateNeedLevelsCompleteToOpenLevel(const std::string& stickerBookId) = 0;
    /// These call back with a picture, or null, at once or later.
    virtual void GetIcon(const std::string& stickerBookId, SpriteReceiver callback) = 0;
    virtual void GetWhitePreview(const std::string& stickerBookId, SpriteReceiver callback) = 0;
    virtual void GetColorPreview(const std::string& stickerBookId, SpriteReceiver callback) = 0;
    virtual void Unload(const std::string& stickerBookId) = 0;
    /// Whether the book's content is loaded now. It may lie on the device without being loaded.
    virtual bool IsStickerBookDownloaded(const std::string& stickerBookId) = 0;
    virtual engine::Sprite GetWhiteBackground(const std::string& stickerBookId) = 0;
    /// The same counters for everyone until they are cleared.
    virtual std::shared_ptr<StickerBookAnalyticRepository> GetStickerBookAnalyticRepository(
        const std::string& stickerBookId) = 0;
    virtual void SaveAllStickerBookAnalyticRepositories() = 0;
    virtual void ClearAllStickerBookAnalyticRepositories() = 0;
};

class StickerBooksInformer : public IStickerBooksInformer {
  public:
    StickerBooksInformer(ILevelConfigsContainer& catalogue, ILevelDataLoader& levels,
                         IPreviewLoaderService& previews)
        : _catalogue(catalogue), _levels(levels), _previews(previews) {}
    std::optional<StickerInitializeData> GetStickerInitializeData(const std::string& stickerBookId,
                                                                  int stickerIndex) override;
    int GetStickersCount(const std::string& stickerBookId) override;
    std::string GetLevelName(const std::string& stickerBookId) override;
    LevelInfoPtr GetInfo(const std::string& stickerBookId) override {
        return _catalogue.GetInfo(stickerBookId);
    }
    StickerBookRepository GetRepository(const std::string& stickerBookId) override {
        return _catalogue.GetRepository(stickerBookId);
    }
    EmitterSettings GetEmitterSettings(const std::string& stickerBookId) override;
    int CalculateNeedLevelsCompleteToOpenLevel(const std::string& stickerBookId) override {
        return _catalogue.CalculateNeedLevelsCompleteToOpenLevel(stickerBookId);
    }
    void GetIcon(const std::string& stickerBookId, SpriteReceiver callback) override;
    void GetWhitePreview(const std::string& stickerBookId, SpriteReceiver callback) override;
    void GetColorPreview(const std::string& stickerBookId, SpriteReceiver callback) override;
    void Unload(const std::string& stickerBookId) override;
    bool IsStickerBookDownloaded(const std::string& stickerBookId) override {
        return LevelOf(stickerBookId) != nullptr;
    }
    engine::Sprite GetWhiteBackground(const std::string& stickerBookId) override;
    std::shared_ptr<StickerBookAnalyticRepository> GetStickerBookAnalyticRepository(
        const std::string& stickerBookId) override;
    void SaveAllStickerBookAnalyticRepositories() override;
    void ClearAllStickerBookAnalyticRepositories() override { _analytics.clear(); }

  private:
    LevelDataPtr LevelOf(const std::string& stickerBookId);
    void GetPreview(const std::string& stickerBookId, engine::Sprite PreviewBundleInfo::*picture,
                    SpriteReceiver callback);

    ILevelConfigsContainer& _catalogue;
    ILevelDataLoader& _levels;
    IPreviewLoaderService& _previews;
    std::unordered_map<std::string, std::shared_ptr<StickerBookAnalyticRepository>> _analytics;
};

inline IStickerBooksInformer& Books() {
    return frame::Service<IStickerBooksInformer>();
}

}  // namespace content
