/*
 * Lays out the records and numbers that callers and the drawing calls pass to each other, in the
 * form of the Win32 drawing interface. Callers fill a record and pass it, or get one filled, so
 * the order and width of its fields are a contract, as are the values of the numbers. Many numbers
 * are bits to be joined, others are plain choices, and several share a value, so a number has a
 * meaning only together with the field or argument it is used in. The one function turns a number
 * into the pointer form that the load calls take for system pictures.
 */
#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Records and numbers of the drawing calls, as documented.

// --- Objects -------------------------------------------------------------------------------------------------------

constexpr int LF_FACESIZE = 32;

struct LOGFONTA {
    LONG lfHeight;  // > 0: height of a line, < 0: height of the letters, 0: the usual size
    LONG lfWidth;
    LONG lfEscapement;  // tenths of a degree, counter-clockwise
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    // Two things in one byte: the pitch in the low bits and the family in the upper four, so
    // FIXED_PITCH | FF_MODERN is 0x31.
    BYTE lfPitchAndFamily;
    // The ending zero counts too, so a name has at most 31 letters.
    CHAR lfFaceName[LF_FACESIZE];
};
// Five LONGs, eight BYTEs and the name make 20 + 8 + 32 = 60 bytes without padding; a changed or
// added field stops the build here.
static_assert(sizeof(LOGFONTA) == 60);
using LOGFONT = LOGFONTA;
using LPLOGFONT = LOGFONT*;

// Height is ascent plus descent. Internal leading is already part of the ascent, while external
// leading comes on top of the height between lines.
struct TEXTMETRICA {
    LONG tmHeight;
    LONG tmAscent;
    LONG tmDescent;
    LONG tmInternalLeading;
    LONG tmExternalLeading;
    LONG tmAveCharWidth;
    LONG tmMaxCharWidth;
    LONG tmWeight;
    LONG tmOverhang;
    LONG tmDigitizedAspectX;
    LONG tmDigitizedAspectY;
    BYTE tmFirstChar;
    BYTE tmLastChar;
    BYTE tmDefaultChar;
    BYTE tmBreakChar;
    BYTE tmItalic;
    BYTE tmUnderlined;
    BYTE tmStruckOut;
    BYTE tmPitchAndFamily;
    BYTE tmCharSet;
};
using TEXTMETRIC = TEXTMETRICA;

struct LOGPEN {
    UINT lopnStyle;
    // Only x holds the width; y has no use.
    POINT lopnWidth;
    COLORREF lopnColor;
};

struct EXTLOGPEN {
    DWORD elpPenStyle;
    DWORD elpWidth;
    UINT elpBrushStyle;
    COLORREF elpColor;
    ULONG_PTR elpHatch;
    DWORD elpNumEntries;
    // Stands for elpNumEntries lengths, so sizeof covers just the first: a pen with three entries
    // needs two more DWORDs of memory behind the record.
    DWORD elpStyleEntry[1];
};

struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    // Its meaning hangs on lbStyle: an HS_ number for BS_HATCHED, a bitmap handle for BS_PATTERN.
    // That is why it is as wide as a pointer.
    ULONG_PTR lbHatch;
};

struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    // The step from row to row in bytes, padding included, so it can be more than the pixels need.
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    void* bmBits;
};

// Rows of such a picture are filled up to a multiple of 4 bytes: 5 pixels of 24 bits are 15 bytes
// and take 16.
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight;  // negative: top row first
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    // 0 stands for the full table of the bit count, which is 256 colours at 8 bits.
    DWORD biClrUsed;
    DWORD biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

// Blue comes first, whereas a COLORREF has red in its lowest byte. Copying one over the other as a
// number swaps red and blue.
struct RGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};

struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    // The first entry of a table whose length follows from the header. With BI_BITFIELDS the
    // colour masks stand here instead.
    RGBQUAD bmiColors[1];
};

#pragma pack(push, 2)
// Without the packing to 2 bytes, bfSize would move from offset 2 to 4 and the record would grow
// from 14 to 16 bytes, no longer matching the start of a bitmap file.
struct BITMAPFILEHEADER {
    WORD bfType;
    DWORD bfSize;
    WORD bfReserved1;
    WORD bfReserved2;
    DWORD bfOffBits;
};
#pragma pack(pop)
static_assert(sizeof(BITMAPFILEHEADER) == 14);

struct DIBSECTION {
    BITMAP dsBm;
    BITMAPINFOHEADER dsBmih;
    DWORD dsBitfields[3];
    HANDLE dshSection;
    DWORD dsOffset;
};

struct ICONINFO {
    BOOL fIcon;  // 0: a cursor
    DWORD xHotspot;
    DWORD yHotspot;
    HBITMAP hbmMask;
    // Null for a black and white picture. hbmMask is then twice as high, with the AND half above
    // the XOR half: 32 x 64 for a 32 x 32 icon.
    HBITMAP hbmColor;
};

struct BLENDFUNCTION {
    BYTE BlendOp;
    BYTE BlendFlags;
    BYTE SourceConstantAlpha;
    // With AC_SRC_ALPHA the colours of the source must already be multiplied by their alpha;
    // SourceConstantAlpha then scales the whole once more, 255 leaving it as it is.
    BYTE AlphaFormat;
};

// A colour of 8 bits goes into the upper byte of its WORD, so 0x80 becomes 0x8000.
struct TRIVERTEX {
    LONG x;
    LONG y;
    WORD Red;  // 0 to 0xFF00
    WORD Green;
    WORD Blue;
    WORD Alpha;
};
// Holds places in the array of TRIVERTEX records, not coordinates; the same goes for the triangle.
struct GRADIENT_RECT {
    ULONG UpperLeft;
    ULONG LowerRight;
};
struct GRADIENT_TRIANGLE {
    ULONG Vertex1;
    ULONG Vertex2;
    ULONG Vertex3;
};

struct RGNDATAHEADER {
    DWORD dwSize;
    DWORD iType;
    DWORD nCount;
    DWORD nRgnSize;
    RECT rcBound;
};
struct RGNDATA {
    RGNDATAHEADER rdh;
    // The start of nCount RECTs of 16 bytes each: three rectangles take 48 bytes behind the
    // header.
    char Buffer[1];
};

// A point becomes x * eM11 + y * eM21 + eDx and x * eM12 + y * eM22 + eDy.
struct XFORM {
    float eM11, eM12, eM21, eM22, eDx, eDy;
};

struct DRAWTEXTPARAMS {
    UINT cbSize;
    int iTabLength;
    int iLeftMargin;
    int iRightMargin;
    UINT uiLengthDrawn;
};

struct IMAGEINFO {
    HBITMAP hbmImage;
    HBITMAP hbmMask;
    int Unused1;
    int Unused2;
    RECT rcImage;
};

struct DOCINFOA {
    int cbSize;
    LPCSTR lpszDocName;
    LPCSTR lpszOutput;  // a file instead of the printer
    LPCSTR lpszDatatype;
    DWORD fwType;
};
using DOCINFO = DOCINFOA;

using DRAWSTATEPROC = BOOL (*)(HDC, LPARAM, WPARAM, int, int);
using GRAYSTRINGPROC = BOOL (*)(HDC, LPARAM, int);

// --- Numbers -------------------------------------------------------------------------------------------------------

enum {  // kinds of objects
    OBJ_PEN = 1,
    OBJ_BRUSH = 2,
    OBJ_DC = 3,
    OBJ_FONT = 6,
    OBJ_BITMAP = 7,
    OBJ_REGION = 8,
    OBJ_MEMDC = 10,
    OBJ_EXTPEN = 11,
};

// A pen style joins one value from each group, so cut a group out with its mask and compare.
// PS_GEOMETRIC | PS_ENDCAP_FLAT | PS_DASH is 0x10201, and with PS_STYLE_MASK it gives 1, PS_DASH.
// Values of 0 such as PS_ENDCAP_ROUND can't be found by testing a bit.
enum {
    PS_SOLID = 0,
    PS_DASH = 1,
    PS_DOT = 2,
    PS_DASHDOT = 3,
    PS_DASHDOTDOT = 4,
    PS_NULL = 5,
    PS_INSIDEFRAME = 6,
    PS_USERSTYLE = 7,
    PS_ALTERNATE = 8,
    PS_STYLE_MASK = 0xF,
    PS_ENDCAP_ROUND = 0,
    PS_ENDCAP_SQUARE = 0x100,
    PS_ENDCAP_FLAT = 0x200,
    PS_ENDCAP_MASK = 0xF00,
    PS_JOIN_ROUND = 0,
    PS_JOIN_BEVEL = 0x1000,
    PS_JOIN_MITER = 0x2000,
    PS_JOIN_MASK = 0xF000,
    PS_COSMETIC = 0,
    PS_GEOMETRIC = 0x10000,
    PS_TYPE_MASK = 0xF0000
};

enum { BS_SOLID = 0, BS_NULL = 1, BS_HOLLOW = 1, BS_HATCHED = 2, BS_PATTERN = 3, BS_DIBPATTERN = 5 };
enum { HS_HORIZONTAL = 0, HS_VERTICAL = 1, HS_FDIAGONAL = 2, HS_BDIAGONAL = 3, HS_CROSS = 4, HS_DIAGCROSS = 5 };

enum {
    WHITE_BRUSH = 0,
    LTGRAY_BRUSH = 1,
    GRAY_BRUSH = 2,
    DKGRAY_BRUSH = 3,
    BLACK_BRUSH = 4,
    NULL_BRUSH = 5,
    HOLLOW_BRUSH = 5,
    WHITE_PEN = 6,
    BLACK_PEN = 7,
    NULL_PEN = 8,
    OEM_FIXED_FONT = 10,
    ANSI_FIXED_FONT = 11,
    ANSI_VAR_FONT = 12,
    SYSTEM_FONT = 13,
    DEVICE_DEFAULT_FONT = 14,
    DEFAULT_PALETTE = 15,
    SYSTEM_FIXED_FONT = 16,
    DEFAULT_GUI_FONT = 17,
    DC_BRUSH = 18,
    DC_PEN = 19
};

enum {
    FW_DONTCARE = 0,
    FW_THIN = 100,
    FW_LIGHT = 300,
    FW_NORMAL = 400,
    FW_REGULAR = 400,
    FW_MEDIUM = 500,
    FW_SEMIBOLD = 600,
    FW_BOLD = 700,
    FW_EXTRABOLD = 800,
    FW_HEAVY = 900
};
enum {
    ANSI_CHARSET = 0,
    DEFAULT_CHARSET = 1,
    SYMBOL_CHARSET = 2,
    SHIFTJIS_CHARSET = 128,
    GB2312_CHARSET = 134,
    CHINESEBIG5_CHARSET = 136,
    OEM_CHARSET = 255
};
enum { OUT_DEFAULT_PRECIS = 0, OUT_TT_PRECIS = 4, CLIP_DEFAULT_PRECIS = 0, CLIP_LH_ANGLES = 0x10 };
enum {
    DEFAULT_QUALITY = 0,
    DRAFT_QUALITY = 1,
    PROOF_QUALITY = 2,
    NONANTIALIASED_QUALITY = 3,
    ANTIALIASED_QUALITY = 4,
    CLEARTYPE_QUALITY = 5
};
enum {
    DEFAULT_PITCH = 0,
    FIXED_PITCH = 1,
    VARIABLE_PITCH = 2,
    FF_DONTCARE = 0,
    FF_ROMAN = 0x10,
    FF_SWISS = 0x20,
    FF_MODERN = 0x30
};

enum { TRANSPARENT = 1, OPAQUE = 2 };
enum { ALTERNATE = 1, WINDING = 2 };
enum { MM_TEXT = 1, MM_ANISOTROPIC = 8 };
enum { GM_COMPATIBLE = 1, GM_ADVANCED = 2 };
enum {
    BLACKONWHITE = 1,
    WHITEONBLACK = 2,
    COLORONCOLOR = 3,
    HALFTONE = 4,
    STRETCH_ANDSCANS = 1,
    STRETCH_ORSCANS = 2,
    STRETCH_DELETESCANS = 3,
    STRETCH_HALFTONE = 4
};
// Each value less one is a table of four results, the bit being 2 * pen + what is there.
// R2_COPYPEN gives 12, binary 1100: set wherever the pen is set. R2_XORPEN gives 6, binary 0110:
// set where the two differ.
enum {
    R2_BLACK = 1,
    R2_NOTMERGEPEN = 2,
    R2_MASKNOTPEN = 3,
    R2_NOTCOPYPEN = 4,
    R2_MASKPENNOT = 5,
    R2_NOT = 6,
    R2_XORPEN = 7,
    R2_NOTMASKPEN = 8,
    R2_MASKPEN = 9,
    R2_NOTXORPEN = 10,
    R2_NOP = 11,
    R2_MERGENOTPEN = 12,
    R2_COPYPEN = 13,
    R2_MERGEPENNOT = 14,
    R2_MERGEPEN = 15,
    R2_WHITE = 16
};

// Bits 16 to 23 are the table of results, the bit being 4 * pattern + 2 * source + what is there.
// SRCCOPY has 0xCC, which follows the source alone, and PATCOPY 0xF0, which follows the pattern
// alone. CAPTUREBLT is a flag to join with one of the others.
constexpr DWORD SRCCOPY = 0x00CC0020, SRCPAINT = 0x00EE0086, SRCAND = 0x008800C6, SRCINVERT = 0x00660046,
                SRCERASE = 0x00440328, NOTSRCCOPY = 0x00330008, NOTSRCERASE = 0x001100A6, MERGECOPY = 0x00C000CA,
                MERGEPAINT = 0x00BB0226, PATCOPY = 0x00F00021, PATPAINT = 0x00FB0A09, PATINVERT = 0x005A0049,
                DSTINVERT = 0x00550009, BLACKNESS = 0x00000042, WHITENESS = 0x00FF0062, CAPTUREBLT = 0x40000000;

// The highest byte of an ordinary RGB colour is 0, so these can't be mistaken for one. CLR_INVALID
// and CLR_NONE are equal, and only the call tells which is meant.
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF, CLR_NONE = 0xFFFFFFFF, CLR_DEFAULT = 0xFF000000;

enum { BI_RGB = 0, BI_BITFIELDS = 3, DIB_RGB_COLORS = 0, DIB_PAL_COLORS = 1, CBM_INIT = 4 };
enum { AC_SRC_OVER = 0, AC_SRC_ALPHA = 1 };
enum { GRADIENT_FILL_RECT_H = 0, GRADIENT_FILL_RECT_V = 1, GRADIENT_FILL_TRIANGLE = 2 };
enum { FLOODFILLBORDER = 0, FLOODFILLSURFACE = 1 };
enum { AD_COUNTERCLOCKWISE = 1, AD_CLOCKWISE = 2 };

enum { ERROR = 0, NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3 };
enum { RGN_AND = 1, RGN_OR = 2, RGN_XOR = 3, RGN_DIFF = 4, RGN_COPY = 5 };
enum { RDH_RECTANGLES = 1, SYSRGN = 4 };

// TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM. Compare under a mask,
// as in (align & TA_CENTER) == TA_RIGHT, since testing the bit alone takes centred text for
// right-aligned.
enum {
    TA_NOUPDATECP = 0,
    TA_UPDATECP = 1,
    TA_LEFT = 0,
    TA_RIGHT = 2,
    TA_CENTER = 6,
    TA_TOP = 0,
    TA_BOTTOM = 8,
    TA_BASELINE = 24
};
enum { ETO_OPAQUE = 2, ETO_CLIPPED = 4, ETO_GLYPH_INDEX = 0x10, ETO_PDY = 0x2000 };
constexpr UINT DT_TOP = 0, DT_LEFT = 0, DT_CENTER = 1, DT_RIGHT = 2, DT_VCENTER = 4, DT_BOTTOM = 8, DT_WORDBREAK = 0x10,
               DT_SINGLELINE = 0x20, DT_EXPANDTABS = 0x40, DT_TABSTOP = 0x80, DT_NOCLIP = 0x100,
               DT_EXTERNALLEADING = 0x200, DT_CALCRECT = 0x400, DT_NOPREFIX = 0x800, DT_INTERNAL = 0x1000,
               DT_EDITCONTROL = 0x2000, DT_PATH_ELLIPSIS = 0x4000, DT_END_ELLIPSIS = 0x8000, DT_MODIFYSTRING = 0x10000,
               DT_RTLREADING = 0x20000, DT_WORD_ELLIPSIS = 0x40000, DT_NOFULLWIDTHCHARBREAK = 0x80000,
               DT_HIDEPREFIX = 0x100000, DT_PREFIXONLY = 0x200000;

// The EDGE_ values are pairs of an outer and an inner border: EDGE_ETCHED is 2 + 4, sunken outside
// and raised inside, and EDGE_BUMP is 1 + 8, the reverse.
constexpr UINT BDR_RAISEDOUTER = 1, BDR_SUNKENOUTER = 2, BDR_RAISEDINNER = 4, BDR_SUNKENINNER = 8, BDR_OUTER = 3,
               BDR_INNER = 12, BDR_RAISED = 5, BDR_SUNKEN = 10, EDGE_RAISED = 5, EDGE_SUNKEN = 10, EDGE_ETCHED = 6,
               EDGE_BUMP = 9;
constexpr UINT BF_LEFT = 1, BF_TOP = 2, BF_RIGHT = 4, BF_BOTTOM = 8, BF_TOPLEFT = 3, BF_TOPRIGHT = 6, BF_BOTTOMLEFT = 9,
               BF_BOTTOMRIGHT = 12, BF_RECT = 15, BF_DIAGONAL = 0x10, BF_MIDDLE = 0x800, BF_SOFT = 0x1000,
               BF_ADJUST = 0x2000, BF_FLAT = 0x4000, BF_MONO = 0x8000;

constexpr UINT DFC_CAPTION = 1, DFC_MENU = 2, DFC_SCROLL = 3, DFC_BUTTON = 4, DFC_POPUPMENU = 5;
// The low values count anew for each DFC_ kind: 1 is the minimize button, a check mark or a
// downward arrow. The state flags from DFCS_INACTIVE upwards are separate bits.
constexpr UINT DFCS_CAPTIONCLOSE = 0, DFCS_CAPTIONMIN = 1, DFCS_CAPTIONMAX = 2, DFCS_CAPTIONRESTORE = 3,
               DFCS_CAPTIONHELP = 4, DFCS_MENUARROW = 0, DFCS_MENUCHECK = 1, DFCS_MENUBULLET = 2,
               DFCS_MENUARROWRIGHT = 4, DFCS_SCROLLUP = 0, DFCS_SCROLLDOWN = 1, DFCS_SCROLLLEFT = 2,
               DFCS_SCROLLRIGHT = 3, DFCS_SCROLLCOMBOBOX = 5, DFCS_SCROLLSIZEGRIP = 8, DFCS_BUTTONCHECK = 0,
               DFCS_BUTTONRADIOIMAGE = 1, DFCS_BUTTONRADIOMASK = 2, DFCS_BUTTONRADIO = 4, DFCS_BUTTON3STATE = 8,
               DFCS_BUTTONPUSH = 0x10, DFCS_INACTIVE = 0x100, DFCS_PUSHED = 0x200, DFCS_CHECKED = 0x400,
               DFCS_TRANSPARENT = 0x800, DFCS_HOT = 0x1000, DFCS_ADJUSTRECT = 0x2000, DFCS_FLAT = 0x4000,
               DFCS_MONO = 0x8000;

constexpr UINT DST_COMPLEX = 0, DST_TEXT = 1, DST_PREFIXTEXT = 2, DST_ICON = 3, DST_BITMAP = 4, DSS_NORMAL = 0,
               DSS_UNION = 0x10, DSS_DISABLED = 0x20, DSS_MONO = 0x80, DSS_HIDEPREFIX = 0x200, DSS_PREFIXONLY = 0x400,
               DSS_RIGHT = 0x8000;
constexpr UINT DI_MASK = 1, DI_IMAGE = 2, DI_NORMAL = 3, DI_COMPAT = 4, DI_DEFAULTSIZE = 8;

constexpr UINT IMAGE_BITMAP = 0, IMAGE_ICON = 1, IMAGE_CURSOR = 2;
constexpr UINT LR_DEFAULTCOLOR = 0, LR_MONOCHROME = 1, LR_COPYRETURNORG = 4, LR_COPYDELETEORG = 8,
               LR_LOADFROMFILE = 0x10, LR_LOADTRANSPARENT = 0x20, LR_DEFAULTSIZE = 0x40, LR_LOADMAP3DCOLORS = 0x1000,
               LR_CREATEDIBSECTION = 0x2000, LR_SHARED = 0x8000;

constexpr UINT ILC_MASK = 1, ILC_COLOR = 0, ILC_COLORDDB = 0xFE, ILC_COLOR4 = 4, ILC_COLOR8 = 8, ILC_COLOR16 = 16,
               ILC_COLOR24 = 24, ILC_COLOR32 = 32;
constexpr UINT ILD_NORMAL = 0, ILD_TRANSPARENT = 1, ILD_BLEND25 = 2, ILD_FOCUS = 2, ILD_BLEND50 = 4, ILD_SELECTED = 4,
               ILD_MASK = 0x10, ILD_IMAGE = 0x20, ILD_OVERLAYMASK = 0xF00;

enum {
    DRIVERVERSION = 0,
    TECHNOLOGY = 2,
    HORZSIZE = 4,
    VERTSIZE = 6,
    HORZRES = 8,
    VERTRES = 10,
    BITSPIXEL = 12,
    PLANES = 14,
    NUMCOLORS = 24,
    RASTERCAPS = 38,
    LOGPIXELSX = 88,
    LOGPIXELSY = 90,
    PHYSICALWIDTH = 110,
    PHYSICALHEIGHT = 111,
    PHYSICALOFFSETX = 112,
    PHYSICALOFFSETY = 113,
    // This and the next are answers to TECHNOLOGY, not things to ask for, and have nothing to do
    // with the DT_ flags for text.
    DT_RASDISPLAY = 1,
    DT_RASPRINTER = 2
};

// The system's own cursors and icons, by number as text of the load calls.
inline LPCSTR SystemPicture(ULONG_PTR number) {
    // The result is a number in the shape of a pointer. It must not be read as text.
    return reinterpret_cast<LPCSTR>(number);
}
inline const LPCSTR IDC_ARROW = SystemPicture(32512), IDC_IBEAM = SystemPicture(32513), IDC_WAIT = SystemPicture(32514),
                    IDC_CROSS = SystemPicture(32515), IDC_UPARROW = SystemPicture(32516),
                    IDC_SIZENWSE = SystemPicture(32642), IDC_SIZENESW = SystemPicture(32643),
                    IDC_SIZEWE = SystemPicture(32644), IDC_SIZENS = SystemPicture(32645),
                    IDC_SIZEALL = SystemPicture(32646), IDC_NO = SystemPicture(32648), IDC_HAND = SystemPicture(32649),
                    IDC_APPSTARTING = SystemPicture(32650), IDC_HELP = SystemPicture(32651);
// The numbers overlap with those of the cursors: 32512 is both IDC_ARROW and IDI_APPLICATION, so
// the kind of load call decides which picture is meant.
inline const LPCSTR IDI_APPLICATION = SystemPicture(32512), IDI_HAND = SystemPicture(32513),
                    IDI_ERROR = SystemPicture(32513), IDI_QUESTION = SystemPicture(32514),
                    IDI_EXCLAMATION = SystemPicture(32515), IDI_WARNING = SystemPicture(32515),
                    IDI_ASTERISK = SystemPicture(32516), IDI_INFORMATION = SystemPicture(32516);
