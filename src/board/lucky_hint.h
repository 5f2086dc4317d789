#pragma once

#include <string>
#include <vector>

#include "engine/node.h"
#include "engine/random.h"

namespace engine {
class Label;
}

namespace board {

class Sticker;

/// The words that may pop up over a sticker, and how often they do.
struct LuckyHintData {
    int StageIndex = 0;
    float ChanceForShowPercent = 0;
    std::vector<std::string> Templates;
};

/// The words for stickers that begin at a later stage, and for an additional sticker.
struct LuckyHintConfig {
    std::vector<LuckyHintData> LuckyHintDatas{{1, 50, {"Lucky!", "Nice!", "Sweet!"}},
                                              {2, 100, {"Super lucky!", "Wow!", "Amazing!"}}};
    LuckyHintData LuckyAdditionStickerData{0, 100, {"Bonus!", "One more!"}};

    /// Null when there is nothing to say this time.
    const std::string* GetTemplate(int stageIndex, engine::Random& random = engine::Random::Shared()) const;
    const std::string* GetTemplateForAdditionalSticker(
        engine::Random& random = engine::Random::Shared()) const;
};

/// A word that pops up over a sticker, wags and shrinks away. It follows the sticker and goes with it.
class LuckyHint : public engine::Component {
  public:
    static LuckyHint& Create(engine::Node& parent, const std::string& text, Sticker& target);

  protected:
    void OnLateFrame() override;

  private:
    void Initialize(Sticker& target);
    void Animate();
    engine::Ref<Sticker> _target;
    engine::Ref<engine::Label> _hintText;
};

/// Shows a word over the sticker, above all other hints. Stickers of the first stage get none.
void ShowLuckyHint(Sticker& sticker, int stageIndex);
void ShowLuckyHintForAdditionalSticker(Sticker& sticker);

}  // namespace board
