/*
 * Turns the theme's colours into panel and text styles for the engine. The functions keep no
 * state: each call returns a new style by value, which the caller may alter, as SquareButton does
 * with the result of Button. Candy panels take the light colour on top and the deep one below,
 * while paper panels use fixed shades.
 */
#include "ui/theme.h"

namespace ui::Theme {

using engine::PanelStyle;
using engine::TextStyle;
using engine::White;

PanelStyle Button(const Candy& candy) {
    return {
        .top = candy.light, .bottom = candy.deep, .radius = 40, .rim = 7, .edge = 9, .edgeColor = EdgeShade};
}

PanelStyle SquareButton(const Candy& candy) {
    PanelStyle style = Button(candy);
    // Only the corners differ, so a change to Button's rim or edge reaches the square buttons too.
    style.radius = 26;
    return style;
}

PanelStyle Window() {
    return {.top = Cream,
            .bottom = Paper,
            .radius = 70,
            .rim = 10,
            .edge = 18,
            .edgeColor = Color::Hex(0x54406f, 0.75f)};
}

PanelStyle Card() {
    return {.top = Cream, .bottom = Paper, .radius = 36, .rim = 7, .edge = 8, .edgeColor = EdgeShade};
}

PanelStyle ClosedCard() {
    // Radius, rim and edge are those of Card, so a card keeps its shape when it changes between
    // the two looks. Change them together.
    return {.top = Color::Hex(0xd3e9e3),
            .bottom = Color::Hex(0xc6e2dc),
            .radius = 36,
            .rim = 7,
            .rimColor = Color::Hex(0xe4f6f2),
            .edge = 8,
            .edgeColor = EdgeShade.WithAlpha(0.35f)};
}

PanelStyle Tray() {
    return {.top = Color::Hex(0xfff5e3),
            .bottom = Color::Hex(0xfdeed6),
            .radius = 52,
            .rim = 10,
            .edge = 9,
            .edgeColor = EdgeShade,
            .inner = 26};
}

PanelStyle Pill() {
    return {.top = Color::Hex(0xfffbf2),
            .bottom = Color::Hex(0xfef4e2),
            .radius = 999,
            .rim = 5,
            .edge = 6,
            .edgeColor = EdgeShade};
}

PanelStyle Ribbon(const Candy& candy) {
    return {.top = candy.light,
            .bottom = candy.deep,
            .radius = 46,
            .rim = 7,
            .edge = 9,
            .edgeColor = Color::Hex(0x54406f, 0.35f)};
}

PanelStyle Badge(const Candy& candy) {
    return {
        .top = candy.light, .bottom = candy.deep, .radius = 999, .rim = 5, .edge = 4, .edgeColor = EdgeShade};
}

PanelStyle BarTrack() {
    // Same radius as BarFill, and neither has a rim or an edge, so the ends of the two match.
    return {.top = Color::Hex(0xe3d6c3), .bottom = Color::Hex(0xe3d6c3), .radius = 999};
}

PanelStyle BarFill(const Candy& candy) {
    return {.top = candy.light, .bottom = candy.deep, .radius = 999};
}

TextStyle Text(float size, Color color) {
    return {.size = size, .color = color};
}

TextStyle OnCandy(float size) {
    // The shadow grows with the type: at size 50 it is 3.
    return {.size = size, .color = White, .shadow = size * 0.06f, .shadowColor = Color::Hex(0x4a2f5e, 0.3f)};
}

TextStyle OnCandy(float size, const Candy& ground) {
    // Judges by the deep colour's red and green, not by name. Yellow has about 0.99 and 0.71 and
    // gets dark text. Coral fails on green with 0.37, and Lilac just fails on red with 0.75, so
    // both get white.
    const bool isYellow = ground.deep.r > 0.8f && ground.deep.g > 0.6f;
    return isYellow ? Text(size) : OnCandy(size);
}

}  // namespace ui::Theme
