/*
 * Draws the mouse cursors of views from 16 by 16 pictures written as text, one character for a
 * pixel. ViewCursor picks a picture and its hot spot by number, and cursorOf paints it into an
 * image and makes a QCursor of that; the arrow and the upright cross are Qt's own. Nothing is kept
 * between calls, so a drawn cursor is built anew each time.
 */
#include "presenter_qt/view_cursors.h"

#include <QImage>
#include <QPixmap>

namespace presenter {

namespace {

// The compiler does not check the length of a row: one of 15 characters would show its closing
// zero as a black pixel, and a shorter one would be read beyond its end.
constexpr int side = 16;
using Picture_t = const char* const[side];  // A black, B white, C against the screen

// clang-format off
constexpr Picture_t openHand = {
    "       AA       ",
    "   AA ABBAAA    ",
    "  ABBAABBABBA   ",
    "  ABBAABBABBA A ",
    "   ABBABBABBAABA",
    "   ABBABBABBABBA",
    " AA ABBBBBBBABBA",
    "ABBAABBBBBBBBBBA",
    "ABBBABBBBBBBBBA ",
    " ABBBBBBBBBBBBA ",
    "  ABBBBBBBBBBBA ",
    "  ABBBBBBBBBBA  ",
    "   ABBBBBBBBBA  ",
    "    ABBBBBBBA   ",
    "     ABBBBBBA   ",
    "     ABBBBBBA   ",
};
// Its last six rows are those of openHand and both have the same hot spot, so the wrist stays in
// place when one follows the other.
constexpr Picture_t closedHand = {
    "                ",
    "                ",
    "   AA AAAAAAA   ",
    "   ABAABBABBA   ",
    "   ABBABBABBAA  ",
    "   ABBABBABBABA ",
    "   ABBABBABBABA ",
    "  AABBABBBBBABA ",
    "  ABABBABBBABBA ",
    "  ABBBBBBBBBBBA ",
    "  ABBBBBBBBBBBA ",
    "  ABBBBBBBBBBA  ",
    "   ABBBBBBBBBA  ",
    "    ABBBBBBBA   ",
    "     ABBBBBBA   ",
    "     ABBBBBBA   ",
};
constexpr Picture_t ring = {
    "                ",
    "    AAAAAAAA    ",
    "  AAABBBBBBAAA  ",
    " ABAAAAAAAAAABA ",
    " AAA        AAA ",
    "AAA          AAA",
    "ABA          ABA",
    "ABA          ABA",
    "ABA          ABA",
    "ABA          ABA",
    "ABA          ABA",
    "ABA          ABA",
    "AAAA        AAAA",
    " ABAAAAAAAAAABA ",
    "  AAABBBBBBAAA  ",
    "    AAAAAAAA    ",
};
constexpr Picture_t diagonalCross = {
    "CC            CC",
    "CBC          CBC",
    " CBC        CBC ",
    "  CBC      CBC  ",
    "   CBC    CBC   ",
    "    CBC  CBC    ",
    "     CBCCBC     ",
    "      CBBC      ",
    "      CBBC      ",
    "     CBCCBC     ",
    "    CBC  CBC    ",
    "   CBC    CBC   ",
    "  CBC      CBC  ",
    " CBC        CBC ",
    "CBC          CBC",
    "CC            CC",
};
// clang-format on

QCursor cursorOf(Picture_t& rows, int hotX, int hotY) {
    // A new QImage has undefined pixels, hence the fill. The picture takes the upper left quarter
    // of the 32 by 32, so hot spots count in its own columns and rows.
    QImage image(2 * side, 2 * side, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)  // no cursor can invert the screen here; black shows on the light background of views
            if (rows[y][x] != ' ') image.setPixelColor(x, y, rows[y][x] == 'B' ? Qt::white : Qt::black);
    return QCursor(QPixmap::fromImage(image), hotX, hotY);
}

}  // namespace

QCursor ViewCursor(int kind) {
    switch (kind) {
        case 2: return cursorOf(openHand, 4, 7);
        case 3: return cursorOf(closedHand, 4, 7);
        case 4:
        case 5: return cursorOf(ring, 8, 8);
        case 6: return cursorOf(diagonalCross, 8, 8);
        case 7:
        case 8: return Qt::CrossCursor;
        default: return Qt::ArrowCursor;
    }
}

}  // namespace presenter
