#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/node.h"
#include "engine/signal.h"

namespace economy {

class IAPOfferData;

/// The kinds of offers as boards place their icons.
enum class OfferType {
    Single,
    Multi,
    BigStickerBook,
    MultiEnergy,
    BigStickerBookSpecial,
    EventTimeExtension,
    Boost
};

/// The icon of a running offer at a board's edge, with its picture and the time that is left. A tap opens the
/// offer. The callback is called when the time is over, and may destroy the icon.
engine::Node& AddOfferTile(engine::Node& parent, std::shared_ptr<IAPOfferData> offer, OfferType type,
                           std::function<void()> ended);

/// Chooses the running offers that get an icon beside a board: the first each of the special, event, multi
/// and plain offers, and of every other type.
class OfferIconsPanel : public engine::Component {
  public:
    struct Options {
        std::vector<OfferType> offerTypesBlackList;
        /// The parent for icons of this type; null: they are not shown.
        std::function<engine::Node*(OfferType)> getParent;
        std::string eventId;  ///< The event whose board this is. Only that event's time is sold here.
    };
    /// Raised when the time of one of the icons is over.
    engine::Signal<> OnChanged;
    void Initialize(Options options) { _options = std::move(options); }
    void SpawnIcon();
    void DestroyPreviousIcon();
    const std::vector<engine::Ref<engine::Node>>& GetIcons() const { return _offerIcons; }

  private:
    template <class T, class Condition>
    bool TryCreateOffer(OfferType type, Condition condition);
    template <class T>
    bool TryCreateOffer(OfferType type) {
        return TryCreateOffer<T>(type, [](const T&) { return true; });
    }
    Options _options;
    std::vector<engine::Ref<engine::Node>> _offerIcons;
};

}  // namespace economy
