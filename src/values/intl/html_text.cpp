/*
 * Turns characters, texts and colours into the notation of HTML. A text is taken apart into code
 * points, and each goes through CharToHtml, which tries a named entity, then plain ASCII, then a
 * line break, and falls back to a number. A colour becomes its keyword if it has one and
 * hexadecimal digits if not. Both tables are constant, but their order matters: entities are found
 * by binary search, colours by the first match from the front.
 */
#include "values/intl/html_text.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "core/color_components.h"
#include "values/intl/utf8.h"

namespace oldpack {
namespace {

// One entry of the entity table. The table must ascend by character without repeats, or the binary
// search in CharToHtml misses entries.
struct Entity {
    char32_t character;
    // Without the ampersand and the semicolon, which CharToHtml adds. Case counts: Dagger and
    // dagger are different characters.
    std::string_view name;
};

// One colour keyword. The table is in order of names, so a lookup by value has to go through it
// from the start.
struct NamedColor {
    std::string_view name;
    uint32_t rgb;  ///< 0xRRGGBB
};

// clang-format off
/// The entities of HTML 4.01, by character.
constexpr std::array<Entity, 252> kEntities = {{
    {34, "quot"}, {38, "amp"}, {60, "lt"}, {62, "gt"}, {160, "nbsp"},
    {161, "iexcl"}, {162, "cent"}, {163, "pound"}, {164, "curren"}, {165, "yen"},
    {166, "brvbar"}, {167, "sect"}, {168, "uml"}, {169, "copy"}, {170, "ordf"},
    {171, "laquo"}, {172, "not"}, {173, "shy"}, {174, "reg"}, {175, "macr"},
    {176, "deg"}, {177, "plusmn"}, {178, "sup2"}, {179, "sup3"}, {180, "acute"},
    {181, "micro"}, {182, "para"}, {183, "middot"}, {184, "cedil"}, {185, "sup1"},
    {186, "ordm"}, {187, "raquo"}, {188, "frac14"}, {189, "frac12"}, {190, "frac34"},
    {191, "iquest"}, {192, "Agrave"}, {193, "Aacute"}, {194, "Acirc"}, {195, "Atilde"},
    {196, "Auml"}, {197, "Aring"}, {198, "AElig"}, {199, "Ccedil"}, {200, "Egrave"},
    {201, "Eacute"}, {202, "Ecirc"}, {203, "Euml"}, {204, "Igrave"}, {205, "Iacute"},
    {206, "Icirc"}, {207, "Iuml"}, {208, "ETH"}, {209, "Ntilde"}, {210, "Ograve"},
    {211, "Oacute"}, {212, "Ocirc"}, {213, "Otilde"}, {214, "Ouml"}, {215, "times"},
    {216, "Oslash"}, {217, "Ugrave"}, {218, "Uacute"}, {219, "Ucirc"}, {220, "Uuml"},
    {221, "Yacute"}, {222, "THORN"}, {223, "szlig"}, {224, "agrave"}, {225, "aacute"},
    {226, "acirc"}, {227, "atilde"}, {228, "auml"}, {229, "aring"}, {230, "aelig"},
    {231, "ccedil"}, {232, "egrave"}, {233, "eacute"}, {234, "ecirc"}, {235, "euml"},
    {236, "igrave"}, {237, "iacute"}, {238, "icirc"}, {239, "iuml"}, {240, "eth"},
    {241, "ntilde"}, {242, "ograve"}, {243, "oacute"}, {244, "ocirc"}, {245, "otilde"},
    {246, "ouml"}, {247, "divide"}, {248, "oslash"}, {249, "ugrave"}, {250, "uacute"},
    {251, "ucirc"}, {252, "uuml"}, {253, "yacute"}, {254, "thorn"}, {255, "yuml"},
    {338, "OElig"}, {339, "oelig"}, {352, "Scaron"}, {353, "scaron"}, {376, "Yuml"},
    {402, "fnof"}, {710, "circ"}, {732, "tilde"}, {913, "Alpha"}, {914, "Beta"},
    {915, "Gamma"}, {916, "Delta"}, {917, "Epsilon"}, {918, "Zeta"}, {919, "Eta"},
    {920, "Theta"}, {921, "Iota"}, {922, "Kappa"}, {923, "Lambda"}, {924, "Mu"},
    {925, "Nu"}, {926, "Xi"}, {927, "Omicron"}, {928, "Pi"}, {929, "Rho"},
    {931, "Sigma"}, {932, "Tau"}, {933, "Upsilon"}, {934, "Phi"}, {935, "Chi"},
    {936, "Psi"}, {937, "Omega"}, {945, "alpha"}, {946, "beta"}, {947, "gamma"},
    {948, "delta"}, {949, "epsilon"}, {950, "zeta"}, {951, "eta"}, {952, "theta"},
    {953, "iota"}, {954, "kappa"}, {955, "lambda"}, {956, "mu"}, {957, "nu"},
    {958, "xi"}, {959, "omicron"}, {960, "pi"}, {961, "rho"}, {962, "sigmaf"},
    {963, "sigma"}, {964, "tau"}, {965, "upsilon"}, {966, "phi"}, {967, "chi"},
    {968, "psi"}, {969, "omega"}, {977, "thetasym"}, {978, "upsih"}, {982, "piv"},
    {8194, "ensp"}, {8195, "emsp"}, {8201, "thinsp"}, {8204, "zwnj"}, {8205, "zwj"},
    {8206, "lrm"}, {8207, "rlm"}, {8211, "ndash"}, {8212, "mdash"}, {8216, "lsquo"},
    {8217, "rsquo"}, {8218, "sbquo"}, {8220, "ldquo"}, {8221, "rdquo"}, {8222, "bdquo"},
    {8224, "dagger"}, {8225, "Dagger"}, {8226, "bull"}, {8230, "hellip"}, {8240, "permil"},
    {8242, "prime"}, {8243, "Prime"}, {8249, "lsaquo"}, {8250, "rsaquo"}, {8254, "oline"},
    {8260, "frasl"}, {8364, "euro"}, {8465, "image"}, {8472, "weierp"}, {8476, "real"},
    {8482, "trade"}, {8501, "alefsym"}, {8592, "larr"}, {8593, "uarr"}, {8594, "rarr"},
    {8595, "darr"}, {8596, "harr"}, {8629, "crarr"}, {8656, "lArr"}, {8657, "uArr"},
    {8658, "rArr"}, {8659, "dArr"}, {8660, "hArr"}, {8704, "forall"}, {8706, "part"},
    {8707, "exist"}, {8709, "empty"}, {8711, "nabla"}, {8712, "isin"}, {8713, "notin"},
    {8715, "ni"}, {8719, "prod"}, {8721, "sum"}, {8722, "minus"}, {8727, "lowast"},
    {8730, "radic"}, {8733, "prop"}, {8734, "infin"}, {8736, "ang"}, {8743, "and"},
    {8744, "or"}, {8745, "cap"}, {8746, "cup"}, {8747, "int"}, {8756, "there4"},
    {8764, "sim"}, {8773, "cong"}, {8776, "asymp"}, {8800, "ne"}, {8801, "equiv"},
    {8804, "le"}, {8805, "ge"}, {8834, "sub"}, {8835, "sup"}, {8836, "nsub"},
    {8838, "sube"}, {8839, "supe"}, {8853, "oplus"}, {8855, "otimes"}, {8869, "perp"},
    {8901, "sdot"}, {8968, "lceil"}, {8969, "rceil"}, {8970, "lfloor"}, {8971, "rfloor"},
    {9001, "lang"}, {9002, "rang"}, {9674, "loz"}, {9824, "spades"}, {9827, "clubs"},
    {9829, "hearts"}, {9830, "diams"},
}};

/// The colour keywords of CSS 3. Of two names for one colour, the first is used.
constexpr std::array<NamedColor, 140> kNamedColors = {{
    {"aliceblue", 0xF0F8FF}, {"antiquewhite", 0xFAEBD7}, {"aqua", 0x00FFFF},
    {"aquamarine", 0x7FFFD4}, {"azure", 0xF0FFFF}, {"beige", 0xF5F5DC},
    {"bisque", 0xFFE4C4}, {"black", 0x000000}, {"blanchedalmond", 0xFFEBCD},
    {"blue", 0x0000FF}, {"blueviolet", 0x8A2BE2}, {"brown", 0xA52A2A},
    {"burlywood", 0xDEB887}, {"cadetblue", 0x5F9EA0}, {"chartreuse", 0x7FFF00},
    {"chocolate", 0xD2691E}, {"coral", 0xFF7F50}, {"cornflowerblue", 0x6495ED},
    {"cornsilk", 0xFFF8DC}, {"crimson", 0xDC143C}, {"cyan", 0x00FFFF},
    {"darkblue", 0x00008B}, {"darkcyan", 0x008B8B}, {"darkgoldenrod", 0xB8860B},
    {"darkgray", 0xA9A9A9}, {"darkgreen", 0x006400}, {"darkkhaki", 0xBDB76B},
    {"darkmagenta", 0x8B008B}, {"darkolivegreen", 0x556B2F}, {"darkorange", 0xFF8C00},
    {"darkorchid", 0x9932CC}, {"darkred", 0x8B0000}, {"darksalmon", 0xE9967A},
    {"darkseagreen", 0x8FBC8F}, {"darkslateblue", 0x483D8B}, {"darkslategray", 0x2F4F4F},
    {"darkturquoise", 0x00CED1}, {"darkviolet", 0x9400D3}, {"deeppink", 0xFF1493},
    {"deepskyblue", 0x00BFFF}, {"dimgray", 0x696969}, {"dodgerblue", 0x1E90FF},
    {"firebrick", 0xB22222}, {"floralwhite", 0xFFFAF0}, {"forestgreen", 0x228B22},
    {"fuchsia", 0xFF00FF}, {"gainsboro", 0xDCDCDC}, {"ghostwhite", 0xF8F8FF},
    {"gold", 0xFFD700}, {"goldenrod", 0xDAA520}, {"gray", 0x808080},
    {"green", 0x008000}, {"greenyellow", 0xADFF2F}, {"honeydew", 0xF0FFF0},
    {"hotpink", 0xFF69B4}, {"indianred", 0xCD5C5C}, {"indigo", 0x4B0082},
    {"ivory", 0xFFFFF0}, {"khaki", 0xF0E68C}, {"lavender", 0xE6E6FA},
    {"lavenderblush", 0xFFF0F5}, {"lawngreen", 0x7CFC00}, {"lemonchiffon", 0xFFFACD},
    {"lightblue", 0xADD8E6}, {"lightcoral", 0xF08080}, {"lightcyan", 0xE0FFFF},
    {"lightgoldenrodyellow", 0xFAFAD2}, {"lightgreen", 0x90EE90}, {"lightgrey", 0xD3D3D3},
    {"lightpink", 0xFFB6C1}, {"lightsalmon", 0xFFA07A}, {"lightseagreen", 0x20B2AA},
    {"lightskyblue", 0x87CEFA}, {"lightslategray", 0x778899}, {"lightsteelblue", 0xB0C4DE},
    {"lightyellow", 0xFFFFE0}, {"lime", 0x00FF00}, {"limegreen", 0x32CD32},
    {"linen", 0xFAF0E6}, {"magenta", 0xFF00FF}, {"maroon", 0x800000},
    {"mediumaquamarine", 0x66CDAA}, {"mediumblue", 0x0000CD}, {"mediumorchid", 0xBA55D3},
    {"mediumpurple", 0x9370DB}, {"mediumseagreen", 0x3CB371}, {"mediumslateblue", 0x7B68EE},
    {"mediumspringgreen", 0x00FA9A}, {"mediumturquoise", 0x48D1CC}, {"mediumvioletred", 0xC71585},
    {"midnightblue", 0x191970}, {"mintcream", 0xF5FFFA}, {"mistyrose", 0xFFE4E1},
    {"moccasin", 0xFFE4B5}, {"navajowhite", 0xFFDEAD}, {"navy", 0x000080},
    {"oldlace", 0xFDF5E6}, {"olive", 0x808000}, {"olivedrab", 0x6B8E23},
    {"orange", 0xFFA500}, {"orangered", 0xFF4500}, {"orchid", 0xDA70D6},
    {"palegoldenrod", 0xEEE8AA}, {"palegreen", 0x98FB98}, {"paleturquoise", 0xAFEEEE},
    {"palevioletred", 0xDB7093}, {"papayawhip", 0xFFEFD5}, {"peachpuff", 0xFFDAB9},
    {"peru", 0xCD853F}, {"pink", 0xFFC0CB}, {"plum", 0xDDA0DD},
    {"powderblue", 0xB0E0E6}, {"purple", 0x800080}, {"red", 0xFF0000},
    {"rosybrown", 0xBC8F8F}, {"royalblue", 0x4169E1}, {"saddlebrown", 0x8B4513},
    {"salmon", 0xFA8072}, {"sandybrown", 0xF4A460}, {"seagreen", 0x2E8B57},
    {"seashell", 0xFFF5EE}, {"sienna", 0xA0522D}, {"silver", 0xC0C0C0},
    {"skyblue", 0x87CEEB}, {"slateblue", 0x6A5ACD}, {"slategray", 0x708090},
    {"snow", 0xFFFAFA}, {"springgreen", 0x00FF7F}, {"steelblue", 0x4682B4},
    {"tan", 0xD2B48C}, {"teal", 0x008080}, {"thistle", 0xD8BFD8},
    {"tomato", 0xFF6347}, {"turquoise", 0x40E0D0}, {"violet", 0xEE82EE},
    {"wheat", 0xF5DEB3}, {"white", 0xFFFFFF}, {"whitesmoke", 0xF5F5F5},
    {"yellow", 0xFFFF00}, {"yellowgreen", 0x9ACD32},
}};
// clang-format on

constexpr char32_t kLastAscii = 127;

}  // namespace

// The order of the tests matters. The ampersand, the angle brackets and the double quote are
// printable ASCII as well, and would come out raw if the ASCII test ran before the entity lookup.
std::string CharToHtml(char32_t character) {
    // Finds the first entity that is not below the character. The letter A, 65, lands on nbsp at
    // 160, which is no match, so it goes on to the tests below.
    const auto entity = std::ranges::lower_bound(kEntities, character, {}, &Entity::character);
    // Characters above 9830, the last in the table, land on its end, which must not be read. The
    // end is therefore tested first.
    if (entity != kEntities.end() && entity->character == character) {
        return std::string("&").append(entity->name).append(";");
    }
    // The braces make a string of one character. The range runs from the space to 127 inclusive,
    // and the apostrophe passes unchanged because the table has no entity for it.
    if (character >= U' ' && character <= kLastAscii) return {static_cast<char>(character)};
    // Only the carriage return breaks a line. A line feed falls through and becomes the numeric
    // reference for 10, so a pair of both gives a break followed by that reference.
    if (character == U'\r') return "<br>";
    // The number is decimal and covers whole code points: U+1F600 is written as 128512. Control
    // characters such as the tab, 9, end up here too.
    return std::string("&#").append(std::to_string(character)).append(";");
}

std::string TextToHtml(std::wstring_view text) {
    // The text is a view held by value, so taking code points off its front leaves the caller's
    // view as it was. Going by code points keeps a surrogate pair together as one reference
    // instead of two. An empty text gives an empty string.
    std::string html;
    while (!text.empty()) html += CharToHtml(TakeCodePoint(text));
    return html;
}

// Quoting affects only the hexadecimal form. A keyword is returned bare with either setting, so a
// caller that asks for quotes must expect both shapes.
std::string ColorToHtml(uint32_t color, HtmlQuoting quoting) {
    const auto [red, green, blue] = SplitRGB(color);
    // Puts red highest, as in the table, whatever the layout of the incoming value. Red 255, green
    // 165 and blue 0 give 0xFFA500, which is found as orange.
    const uint32_t rgb = red << 16 | green << 8 | blue;
    // Stops at the first hit, which decides between synonyms: 0x00FFFF gives aqua rather than
    // cyan, and 0xFF00FF gives fuchsia rather than magenta. Reordering the table would change the
    // output.
    const auto named = std::ranges::find(kNamedColors, rgb, &NamedColor::rgb);
    if (named != kNamedColors.end()) return std::string(named->name);

    // The literal only measures the longest result: two quotes, the number sign and six digits
    // make 9 characters, and sizeof adds the closing zero for 10.
    std::array<char, sizeof "'#RRGGBB'"> text;
    // The padding to six digits is needed because leading zeros carry meaning. 0x000102 must come
    // out as #000102; a bare #102 would be read as the short form of #110022.
    std::snprintf(text.data(), text.size(), quoting == HtmlQuoting::kQuoted ? "\"#%06X\"" : "#%06X", rgb);
    // Copied into the returned string up to the closing zero, so nothing refers to the local
    // buffer afterwards.
    return text.data();
}

}  // namespace oldpack
