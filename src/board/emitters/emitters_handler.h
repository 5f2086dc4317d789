#pragma once

#include <string>
#include <utility>
#include <vector>

#include "board/emitters/emitter.h"
#include "engine/tween.h"

namespace board {

/// The row of emitters above a board, one for each book that is not finished. Books that can be played have a
/// fixed card; the others share a few that follow the scrolling.
class EmittersHandler : public engine::Component {
  public:
    struct Options {
        /// Only the first book, without a row.
        bool isSingle = false;
        /// Tints the cards of event boards.
        std::optional<engine::Color> emitterColor;
        /// Kept free beside the row.
        float rightMargin = 0;
    };
    EmittersHandler(engine::Scroll& scrollRect, const EmitterContext& context, BoardEvents& events,
                    const Options& options)
        : _scrollRect(scrollRect), _context(context), _events(events), _options(options) {}
    /// Makes a row as wide as the parent; `distanceFromTop` leads from the parent's top to the row's middle.
    static EmittersHandler& Create(engine::Node& parent, float distanceFromTop, const EmitterContext& context,
                                   BoardEvents& events, const Options& options);

    /// Call it once for each board.
    void Initialize(std::vector<std::string> stickerBookIds);
    /// Makes an emitter without a book under this parent, in the row or outside.
    Emitter& CreateEmitter(engine::Node& parent);
    /// Gives the emitter its book. From now on it is found and saved with the others, wherever it stands.
    void InsertEmitter(Emitter& emitter, const std::string& stickerBookId);

    void Save();
    /// The book's emitter; null for a book that cannot be played.
    Emitter* Find(const std::string& stickerBookId) const;
    void CheckIsComplete(const std::string& stickerBookId);
    void UpdateProgressBar(const std::string& stickerBookId);
    engine::Node* GetTransform(const std::string& stickerBookId) const;
    engine::Node* GetPreviewTransform(const std::string& stickerBookId) const;

    /// Drops one sticker for free, from the first emitter that can; false when none can.
    bool TryAutoSpawn();
    /// The emitters before the first closed one.
    std::vector<Emitter*> GetOpenedEmitters() const;
    /// 0 is the left end, 1 the right one.
    engine::TweenHandle AutoScrollToPosition(float targetPosition);

  private:
    void BuildRow();

    engine::Scroll& _scrollRect;
    EmitterContext _context;
    BoardEvents& _events;
    Options _options;
    std::vector<std::string> _stickerBookIds;
    std::vector<engine::Ref<Emitter>> _emitters;  ///< Only of books that can be played.
    engine::TweenHandle _autoScrollTween;
};

}  // namespace board
