#pragma once

#include <string>

#include "frame/all_services.h"

namespace frame {

/// The player's profile as the rest of the game asks for it.
class IPlayerInfoProvider : public IService {
  public:
    /// Made and stored at first use.
    virtual const std::string& Id() = 0;
    /// The level on the profile's road.
    virtual int Level() const = 0;
};

}  // namespace frame
