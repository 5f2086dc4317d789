#pragma once

#include "engine/node.h"

namespace menu {

/// Where a page's cards stand, from its lower edge up to below the top bar: in columns as wide as on a phone,
/// which shows one. A wide screen, such as that of a tablet held sideways, shows more side by side.
class PageColumns : public engine::Component {
  public:
    struct Options {
        float width = 0;  ///< Of a column, and of what lies between two.
        float gap = 0;
        float fromTop = 0;
    };
    static PageColumns& Create(engine::Node& page, const Options& options);

    int Count() const { return _count; }
    /// The columns with a margin on both sides, for what sticks out of them.
    engine::Node& Sheet() const { return *_sheet; }
    /// There are more of them, or fewer: the tablet was turned.
    engine::Signal<> CountChanged;

  protected:
    void OnResized() override;

  private:
    void Fit();
    Options _options;
    int _count = 1;
    engine::Ref<engine::Node> _sheet;
};

}  // namespace menu
