#pragma once

#include <string_view>

#include "engine/visuals.h"

namespace events {

/// A name that hangs in a bow below a picture, dark with a thick white rim. Long names are smaller and
/// flatter.
class CurvedText : public engine::Component {
  public:
    explicit CurvedText(float maximumFontSize = 44) : _maximumFontSize(maximumFontSize) {}
    void SetText(std::string_view text);

  private:
    float _maximumFontSize;
};

}  // namespace events
