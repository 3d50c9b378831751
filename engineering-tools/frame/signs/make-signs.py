"""Makes signs.woff2: the symbols that the calculators write (🔌 ⚠ 🖨 …), drawn as Lucide icons.

  python3 make-signs.py ../../../node_modules/lucide-static/font      (needs fonttools and brotli)

Every system draws these characters differently and some not at all. To add one, add it to SIGNS with the icon's name.
"""
import json
import sys
from pathlib import Path

from fontTools.fontBuilder import FontBuilder
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont

SIGNS = """
⚡ zap              ↺ rotate-ccw       ⚠ triangle-alert    🖨 printer          ✓ check
✗ x                ✕ x                ✖ circle-x          ℹ info              🔌 plug
🌍 earth            💡 lightbulb        🛡 shield            🔋 battery-charging 📋 clipboard-list
📈 chart-line       📊 chart-column     ⚙ settings          🔧 wrench           📐 drafting-compass
📏 ruler            🔥 flame            🌡 thermometer       📦 package          🌱 sprout
⚖ scale            🔲 square-dot       🎛 sliders-vertical  🔶 diamond          🔷 diamond
🔄 refresh-cw       🔁 repeat           🔒 lock              🔗 link             🔍 search
🌀 audio-waveform
"""

EM, GRID = 1000, 1.25                     # units per em; size of the 24 × 24 grid in em
CAP_MIDDLE = 350                          # half the height of the capitals beside the signs
SHIFT = CAP_MIDDLE - EM * GRID / 2


def main(folder: Path) -> None:
    icons = TTFont(folder / "lucide.ttf")
    codes = json.loads((folder / "codepoints.json").read_text())
    names, shapes = icons.getBestCmap(), icons.getGlyphSet()
    words = SIGNS.split()
    cmap, glyphs = {}, {".notdef": TTGlyphPen(None).glyph()}
    for sign, icon in zip(words[::2], words[1::2]):
        cmap[ord(sign)] = icon
        pen = TTGlyphPen(None)
        shapes[names[codes[icon]]].draw(TransformPen(pen, (GRID, 0, 0, GRID, 0, SHIFT)))
        glyphs[icon] = pen.glyph()
    font = FontBuilder(EM, isTTF=True)
    font.setupGlyphOrder(list(glyphs))
    font.setupCharacterMap(cmap)
    font.setupGlyf(glyphs)
    shape = font.font["glyf"]
    font.setupHorizontalMetrics({name: (round(EM * GRID), getattr(shape[name], "xMin", 0)) for name in glyphs})
    font.setupHorizontalHeader(ascent=1025, descent=-275)
    font.setupNameTable({"familyName": "Signs", "styleName": "Regular",
                         "licenseDescription": "Drawings: Lucide, ISC licence (parts: Feather, MIT licence)"})
    font.setupOS2(sTypoAscender=1025, sTypoDescender=-275, usWinAscent=1025, usWinDescent=275)
    font.setupPost(keepGlyphNames=False)
    font.font.flavor = "woff2"
    font.save(Path(__file__).with_name("signs.woff2"))
    print(len(cmap), "signs")


main(Path(sys.argv[1]))
