#pragma once

#include "content/catalogue/sticker_book_repository.h"
#include "economy/iap_payout.h"
#include "engine/time.h"
#include "frame/time_save.h"

namespace board {

/// The counts that all delivery books share. They are stored, so that every object of this class sees the
/// same.
class DeliveryGlobalRepository {
  public:
    /// Finished items that wait for the van.
    int ReadyToSendCount() const { return _readyToSendCount; }
    /// Trips so far.
    int DeliveriesCount() const { return _deliveriesCount; }
    void IncrementReadyToSendCount(int count = 1) { _readyToSendCount += count; }
    void DecrementReadyToSendCount() { _readyToSendCount += -1; }
    void AddSendTime() { _deliveriesCount += 1; }

  private:
    frame::SavedIntWrapper _readyToSendCount{"delivery_ready_to_send_count"};
    frame::SavedIntWrapper _deliveriesCount{"delivery_send_times_count"};
};

/// A delivery's book and the trip under way. There is only one trip at a time, whichever book it was begun
/// with.
class DeliveryRepository : public content::StickerBookRepository {
  public:
    /// Takes over a trip that an older version stored with the book.
    explicit DeliveryRepository(const std::string& stickerBookId);

    int ReadyToSendCount() const { return _global.ReadyToSendCount(); }
    void IncrementReadyToSendCount() { _global.IncrementReadyToSendCount(); }
    /// One finished item leaves with the van.
    void DecrementReadyToSendCount();

    /// The van was sent, and the player has not yet taken its rewards.
    bool IsDeliverySend() const { return _sendTime.IsHasSaves(); }
    bool IsDeliveryEnd() const { return IsDeliverySend() && SecondsUntilDeliveryEnd() <= 0; }
    /// Every sticker of the book is collected.
    bool IsReadyToPlay() const;

    /// Below 0 once the van is back, 0 without a trip. When the device's clock was set back, a trip may have
    /// begun in the future; it then begins now.
    double SecondsUntilDeliveryEnd() const;
    void SetCurrentDeliverySendTime(float deliveryDuration);
    void ResetCurrentDeliverySendTime() { _sendTime.Delete(); }
    /// A negative number brings the end closer.
    void AddDeltaSecondsToStartTime(double seconds);

  private:
    void MigrateOldSave();
    DeliveryGlobalRepository _global;
    frame::SavedTimeSaveWrapper _sendTime{"delivery_send_time"};
    frame::SavedFloatWrapper _duration{"delivery_send_duration", 0, {0, 30 * engine::Time::SecondsInDay}};
};

}  // namespace board
