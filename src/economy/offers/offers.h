#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "economy/purchases/iap_data.h"
#include "engine/ref.h"
#include "engine/signal.h"

namespace frame {
class PopUp;
}

namespace economy {

struct RemoteOffersConfig;

/// Decides which offers start at a moment of play, which run, and whose pop-up shows itself. Only one is
/// shown at a time. The ids of the running offers are stored, so that conditions can read them.
class OffersWrapper {
  public:
    using Offers = IAPDataConfig::List<IAPOfferData>;
    /// `isBusy`: a purchase is under way, so no offer may cover it.
    explicit OffersWrapper(std::function<bool()> isBusy) : _isBusy(std::move(isBusy)) {}

    void Initialize(std::shared_ptr<const IAPDataConfig> catalogue,
                    std::shared_ptr<const RemoteOffersConfig> schedule);

    /// For testers: every offer starts now.
    void ActivateAllOffers();
    /// Starts offers in the order of their ids.
    void ActivateOffersByPlacement(std::string activationPlacement);
    /// In the catalogue's order.
    Offers GetAllActiveOffers() const;

    /// Shows the first running offer that may open. False when none does, or when an offer is open already.
    bool TryShowOfferPopUp(const std::string& showPlacement);
    /// Shows all running offers that may open, one after another, beginning with the last of the catalogue.
    /// False when there is none.
    bool TryShowManyPopUps(const std::string& showPlacement);
    /// Shows the next offer of TryShowManyPopUps, if any is left; on a board only one for each visit. The
    /// offers wait while something is being bought, so the end of a purchase calls this.
    void ShowNext();
    /// The player looks at an offer: the gaps between those that open unasked begin now.
    static void BeginGap();

  private:
    bool IsOfferOpen() const;
    void ShowQueue();

    std::function<bool()> _isBusy;
    Offers _offers;
    std::shared_ptr<const RemoteOffersConfig> _schedule;
    Offers _queue;  ///< The last entry is shown next.
    std::string _queuePlacement;
    bool _isQueueOfBoard = false;  ///< The queue began on a board, and only goes on there.
    engine::Ref<frame::PopUp> _shown;
    engine::Connection _closed;
};

}  // namespace economy
