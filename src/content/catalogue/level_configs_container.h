#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "content/catalogue/levels_configuration.h"
#include "content/catalogue/sticker_book_repository.h"
#include "frame/all_services.h"
#include "frame/saved.h"

namespace content {

/// The lists of the catalogue.
enum class IdsKey {
    CoreAll = 0,       ///< The base main books, then the loops that are still kept.
    CoreLastLoop = 2,  ///< The newest loop, or the base books.
    CoreBaseIds = 3,
    Delivery = 4,
    BigStickerBook = 7,
    FruitMerge = 8,
    Story = 9,
};

/// Code may still use a book after the catalogue was rebuilt, so books are shared pointers.
using LevelInfoPtr = std::shared_ptr<const LevelInfo>;

/// Every book of the game, in its list and order. The main list never ends: when the player is about to
/// finish it, its books are appended once more. Such a loop has the same pictures under new ids and names.
class ILevelConfigsContainer : public frame::IService {
  public:
    virtual int LevelAlwaysOpenCount() const = 0;
    /// They cover one loop of the main books. Books that the settings put in no group make a last one
    /// without a reward.
    virtual const std::vector<LevelGroupInfo>& GroupInfos() const = 0;
    /// May be called again; it then replaces everything.
    virtual void Initialize(const LevelsConfiguration& configuration) = 0;
    virtual const std::vector<std::string>& GetIds(IdsKey key) const = 0;
    /// The ids that the main books will have `loopOffset` loops after the newest one.
    virtual std::vector<std::string> GetNextCoreLoopIds(int loopOffset) const = 0;
    /// Null for an id that no list has.
    virtual LevelInfoPtr GetInfo(const std::string& id) const = 0;
    virtual StickerBookRepository GetRepository(const std::string& id) const = 0;
    /// The first main book that the player has begun, or will begin. A new one at the head of the list
    /// doesn't take its place before it is begun itself.
    virtual StickerBookRepository GetFirstRepository() const = 0;
    virtual int GetAnalyticLevelNumber(const std::string& id) const = 0;
    /// The id by the order of registration; an index outside gives the last one.
    virtual std::string GetId(int index) const = 0;
    virtual bool IsContains(const std::string& id) const = 0;
    /// The rewards of all groups that are complete with this book and haven't paid yet. They count as paid
    /// from now on, so give them in the same call. Each reward is paid once in every loop, also when new
    /// books or groups have moved the others.
    virtual economy::Payouts TakeGroupRewards(const std::string& finishedId) = 0;
    /// What each of GroupInfos still pays in the loop that begins at this index of CoreAll. The amount is 0
    /// for a group that pays nothing more.
    virtual economy::Payouts GetGroupRewards(int firstBook) const = 0;
    /// Appends the next loop once all but `offset` books of the newest one are finished.
    virtual bool TryIncreaseLevelConfiguration(int offset) = 0;
    /// How many more main books must be finished before this one opens; at least 1.
    virtual int CalculateNeedLevelsCompleteToOpenLevel(const std::string& id) const = 0;
};

class LevelConfigsContainer : public ILevelConfigsContainer {
  public:
    int LevelAlwaysOpenCount() const override { return _configuration.LevelAlwaysOpenCount; }
    const std::vector<LevelGroupInfo>& GroupInfos() const override { return _groups; }
    void Initialize(const LevelsConfiguration& configuration) override;
    const std::vector<std::string>& GetIds(IdsKey key) const override;
    std::vector<std::string> GetNextCoreLoopIds(int loopOffset) const override;
    LevelInfoPtr GetInfo(const std::string& id) const override;
    StickerBookRepository GetRepository(const std::string& id) const override {
        return StickerBookRepository(id);
    }
    StickerBookRepository GetFirstRepository() const override;
    int GetAnalyticLevelNumber(const std::string& id) const override;
    std::string GetId(int index) const override;
    bool IsContains(const std::string& id) const override { return _numbers.count(id) > 0; }
    economy::Payouts TakeGroupRewards(const std::string& finishedId) override;
    economy::Payouts GetGroupRewards(int firstBook) const override;
    bool TryIncreaseLevelConfiguration(int offset) override;
    int CalculateNeedLevelsCompleteToOpenLevel(const std::string& id) const override;

  private:
    using Infos = std::vector<LevelInfoPtr>;
    struct BookList {
        Infos infos;
        std::vector<std::string> ids;
    };
    struct InfoWrapper {
        LevelInfoPtr info;
        int analyticLevelNumber;
    };
    const Infos& List(IdsKey key) const;
    void Register(IdsKey key, Infos infos);
    void BuildGroups();
    bool HasReward(int group) const { return _groups[size_t(group)].Reward.Amount > 0; }
    /// The books of the loop that begins at this index of CoreAll.
    std::span<const std::string> LoopAt(int firstBook) const;
    /// The groups whose rewards were paid in that loop.
    frame::SavedRecord<std::vector<int>> PaidGroups(int firstBook) const;
    /// Older versions didn't note which groups had paid.
    void NoteGroupsPaidBefore();
    /// The complete groups that have a reward, if these books are all there are.
    std::vector<int> CompleteGroups(std::span<const std::string> books,
                                    const std::string& finishedId = "") const;
    /// For each group the one whose reward it will pay, or -1.
    std::vector<int> OwedRewards(int firstBook) const;
    Infos BuildRuntimeCoreInfos();
    Infos CalculateCurrentLoopInfos() const;
    void CreatePool();
    void AddToPool(const LevelInfoPtr& info, int analyticLevelNumber);

    /// Nobody plays long enough to reach this number.
    static constexpr int MostLoops = 100'000;
    /// A wrong number must not fill the memory with books.
    static constexpr int MostLoopsKept = 200;
    LevelsConfiguration _configuration;
    std::vector<LevelGroupInfo> _groups;
    std::map<IdsKey, BookList> _lists;
    std::vector<InfoWrapper> _books;  // in the order of their registration
    std::unordered_map<std::string, size_t> _numbers;
    int _loop = 0;  // the newest
    frame::SavedIntWrapper _savedLoop{"SavedLoopValue", 0, {0, MostLoops}};
    frame::SavedIntWrapper _firstRetainedLoop{"FirstRetainedCoreLoop", 1, {1, MostLoops}};
};

inline ILevelConfigsContainer& Catalogue() {
    return frame::Service<ILevelConfigsContainer>();
}

}  // namespace content
