#pragma once

#include "ui/widgets.h"

namespace ui {

/// Every button that costs gems, money, a booster, an ad or a free skip goes through this: it then answers
/// only a finger that can have seen it, see engine::AnswersWhenSeen. Buttons with the picture of a gem or a
/// film clapper do so by themselves.
///
///     ui::Priced(ui::AddButton(parent, place, Theme::Green, price, [this] { Buy(); }));
ScaleButton& Priced(ScaleButton& button);

}  // namespace ui
