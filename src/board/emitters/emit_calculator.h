#pragma once

#include <functional>
#include <unordered_map>

#include "board/emitters/unit_pool.h"
#include "engine/random.h"

namespace content {
class IStickerBooksInformer;
}

namespace board {

class StickersListWrapper;

/// Decides what the emitters of a board hand out.
class IEmitCalculator {
  public:
    virtual ~IEmitCalculator() = default;
    /// The next sticker of the book; none when nothing is left. The call itself changes nothing: a sticker
    /// counts as handed out once it lies on the board.
    virtual std::optional<IdData> CalculateEmitIdData(const std::string& stickerBookId) = 0;
    virtual bool IsEmpty(const std::string& stickerBookId) = 0;
};

/// Where the boards differ in what they hand out.
struct EmitCalculatorKind {
    enum class PlusOneStage { None, SomeFresh, AllFresh };
    const char* Name;
    /// The first stage of every sticker, except those of the delivery's book.
    int StageIndex = 0;
    /// Two units are one of the second stage while the double game mode is on.
    bool IsMergingPairs = false;
    /// Which of the stickers not yet begun have four stages. SomeFresh: the share that the book's
    /// EmitterMechanics name.
    PlusOneStage Fresh = PlusOneStage::None;
};
extern const EmitCalculatorKind CoreDeliveryEmitCalculator, CoreDeliveryPurchasedEmitCalculator,
    CoreDeliveryUpgradedEmitCalculator, FourStagesEmitCalculator, FourStagesUpgradedEmitCalculator;

/// Hands out the stickers of books. It stores no pool but works out each time what is neither on the board
/// nor collected. So stickers that were thrown away come back by themselves, and after a restart nothing is
/// missing.
class EmitCalculator : public IEmitCalculator {
  public:
    using BoardStickers = std::function<std::vector<IdData>(const std::string& stickerBookId)>;
    EmitCalculator(const EmitCalculatorKind& kind, content::IStickerBooksInformer& informer,
                   BoardStickers boardStickers, engine::Random& random = engine::Random::Shared());
    EmitCalculator(const EmitCalculatorKind& kind, content::IStickerBooksInformer& informer,
                   const StickersListWrapper& stickers);

    /// By the state of the double game mode.
    static const EmitCalculatorKind& CoreKind();
    static const EmitCalculatorKind& EventKind();

    /// Tells which book is the delivery's. Call it before asking for that book's stickers.
    void SetDeliveryId(std::string deliveryId) { _deliveryId = std::move(deliveryId); }
    std::optional<IdData> CalculateEmitIdData(const std::string& stickerBookId) override;
    bool IsEmpty(const std::string& stickerBookId) override;
    /// Empty for a book that cannot be played.
    UnitPool GeneratePool(const std::string& stickerBookId);

  private:
    const std::vector<std::string>& FreshTemplateIds(const std::string& stickerBookId);

    const EmitCalculatorKind& _kind;
    content::IStickerBooksInformer& _informer;
    BoardStickers _boardStickers;
    std::string _deliveryId;
    engine::Random& _random;
    /// Drawn once for each book: a sticker must not change its stages while none of it is on the board.
    std::unordered_map<std::string, std::vector<std::string>> _freshTemplateIds;
};

}  // namespace board
