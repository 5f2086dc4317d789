#pragma once

#include "engine/visuals.h"

/// The look of the whole game in one place: colours, type, panels. Screens say "a green button" and leave the
/// drawing to the theme.
namespace ui::Theme {

using engine::Color;

constexpr Color Ink = Color::Hex(0x4a2f5e);  ///< All text on paper.
constexpr Color Cream = Color::Hex(0xfffaf0);
constexpr Color Paper = Color::Hex(0xfeecd0);
constexpr Color MintLight = Color::Hex(0xbdeae3);
constexpr Color MintDark = Color::Hex(0x7ccac6);
constexpr Color EdgeShade = Color::Hex(0x4f4a66, 0.32f);  ///< Works on mint and on paper.
constexpr Color Shade = Color::Hex(0x463a70, 0.62f);      ///< Dims the screen behind a window.

/// A candy colour: light above, deep below.
struct Candy {
    Color light, deep;
};
constexpr Candy Green{Color::Hex(0x8edb5e), Color::Hex(0x55bb35)};
constexpr Candy Blue{Color::Hex(0x6dcdfd), Color::Hex(0x3aa4ea)};
constexpr Candy Coral{Color::Hex(0xff8a75), Color::Hex(0xfa5f50)};
constexpr Candy Purple{Color::Hex(0x8d78dd), Color::Hex(0x6a52c4)};
constexpr Candy Yellow{Color::Hex(0xffd469), Color::Hex(0xfdb53a)};
constexpr Candy Lilac{Color::Hex(0xd9c6e8), Color::Hex(0xbfa6d6)};
constexpr Candy Grey{Color::Hex(0xd5d8dc), Color::Hex(0xb3b9c1)};

/// Type sizes, in canvas units.
constexpr float Huge = 92, Title = 68, Large = 54, Body = 44, Small = 36, Tiny = 30;

engine::PanelStyle Button(const Candy& candy);
/// The small square ones in the corners.
engine::PanelStyle SquareButton(const Candy& candy);
/// A window's paper, and a card or tray on the board.
engine::PanelStyle Window();
engine::PanelStyle Card();
engine::PanelStyle ClosedCard();
engine::PanelStyle Tray();
/// Round ends: counters, badges, titles.
engine::PanelStyle Pill();
engine::PanelStyle Ribbon(const Candy& candy);
engine::PanelStyle Badge(const Candy& candy);
engine::PanelStyle BarTrack();
engine::PanelStyle BarFill(const Candy& candy = Green);

/// Text on paper, and white text with a soft hard-edged shadow on candy colours.
engine::TextStyle Text(float size = Body, Color color = Ink);
engine::TextStyle OnCandy(float size = Large);
/// The same on this ground: dark on yellow, where white can't be read.
engine::TextStyle OnCandy(float size, const Candy& ground);

}  // namespace ui::Theme
