#pragma once

#include "content/catalogue/sticker_book_repository.h"
#include "economy/iap_payout.h"
#include "frame/time_save.h"

namespace board {

/// What all delivery books share. Any number of these see the same counts.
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

/// A delivery's book, and the one trip that can be under way, whichever book it was begun with.
class DeliveryRepository : public content::StickerBookRepository {
  public:
    /// Takes over a trip that an older version stored with the book.
    explicit DeliveryRepository(const std::string& stickerBookId);

    int ReadyToSendCount() const { return _global.ReadyToSendCount(); }
    void IncrementReadyToSendCount() { _global.IncrementReadyToSendCount(); }
    /// One leaves with the van.
    void DecrementReadyToSendCount();

    /// Sent and not yet taken back.
    bool IsDeliverySend() const { return _sendTime.IsHasSaves(); }
    bool IsDeliveryEnd() const { return IsDeliverySend() && SecondsUntilDeliveryEnd() <= 0; }
    /// Every sticker of the book is collected.
    bool IsReadyToPlay() const;

    /// Below 0 once it waits at the door, 0 without a trip. A trip that began in the future, because the
    /// device's clock went back, begins now.
    double SecondsUntilDeliveryEnd() const;
    void SetCurrentDeliverySendTime(float deliveryDuration);
    void ResetCurrentDeliverySendTime() { _sendTime.Delete(); }
    /// Fewer than 0 bring the end closer.
    void AddDeltaSecondsToStartTime(double seconds);

  private:
    void MigrateOldSave();
    DeliveryGlobalRepository _global;
    frame::SavedTimeSaveWrapper _sendTime{"delivery_send_time"};
    frame::SavedFloatWrapper _duration{"delivery_send_duration", 0, {0, 30 * 86400}};
};

}  // namespace board
