#pragma once

#include <algorithm>
#include <vector>

#include "frame/record.h"

namespace frame {

/// A configured list of records with an `Id`. An unknown id gives the first record. Of two records with the
/// same id the later one is found.
template <class TData>
struct DataCollection {
    std::vector<TData> _dataArray;
    RECORD(_dataArray)

    int Count() const { return int(_dataArray.size()); }
    const std::vector<TData>& GetAllData() const { return _dataArray; }
    /// Null when no record has the id.
    const TData* TryGetById(const auto& id) const {
        auto found = std::find_if(_dataArray.rbegin(), _dataArray.rend(),
                                  [&id](const TData& data) { return data.Id == id; });
        return found == _dataArray.rend() ? nullptr : &*found;
    }
    /// Null only for an empty collection.
    const TData* GetByIdOrDefault(const auto& id) const {
        const TData* found = TryGetById(id);
        return found || _dataArray.empty() ? found : &_dataArray.front();
    }
};

}  // namespace frame
