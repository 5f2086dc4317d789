#include "board/deliveries/delivery_repository.h"

#include "frame/moments.h"
#include "frame/time_utils.h"

namespace board {

namespace {

struct OldSave {
    frame::TimeSave DeliverySendTime;
    float DeliveryDuration = 0;
    RECORD(DeliverySendTime, DeliveryDuration)
};

}  // namespace

DeliveryRepository::DeliveryRepository(const std::string& stickerBookId)
    : StickerBookRepository(stickerBookId) {
    MigrateOldSave();
}

void DeliveryRepository::MigrateOldSave() {
    const frame::SavedStringWrapper old("delivery_save_" + Id());
    if (!old.IsHasSaves()) return;
    if (auto save = frame::TryFromJson<OldSave>(old.Value())) {
        if (save->DeliverySendTime.IsValid()) _sendTime = save->DeliverySendTime;
        _duration = save->DeliveryDuration;
    }
    old.Delete();
}

void DeliveryRepository::DecrementReadyToSendCount() {
    _global.DecrementReadyToSendCount();
    _global.AddSendTime();
}

bool DeliveryRepository::IsReadyToPlay() const {
    // Read anew: the number of stickers is known only once the book was loaded.
    const StickerBookRepository book(Id());
    return book.OpenedStickersCount() >= book.StickersCount();
}

double DeliveryRepository::SecondsUntilDeliveryEnd() const {
    if (!IsDeliverySend()) return 0;
    const frame::TimeSave now = frame::TimeUtils::NowTime();
    return frame::ReadStart(_sendTime).AddSeconds(_duration).Date() - now.Date();
}

void DeliveryRepository::SetCurrentDeliverySendTime(float deliveryDuration) {
    _duration = deliveryDuration;
    _sendTime = frame::TimeUtils::NowTime();
}

void DeliveryRepository::AddDeltaSecondsToStartTime(double seconds) {
    if (IsDeliverySend()) _sendTime = frame::ReadStart(_sendTime).AddSeconds(seconds);
}

}  // namespace board
