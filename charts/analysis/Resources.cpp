#include "charts/analysis/Resources.h"

#include "lang/Lexicana.h"
#include "outside/hostora/FindService.h"

void LoadImageStrip(CImageList& list, UINT bitmap, CSize image, COLORREF mask) {
    list.DeleteImageList();
    list.Create(image.cx, image.cy, ILC_COLOR24 | ILC_MASK, 1, 1);
    auto* language = FindService<ILexicana>("Lexicana.CLexicana");
    CBitmap strip;
    if (language && strip.Attach(language->LoadImage(bitmap, IMAGE_BITMAP, 0, 0, 0)))
        list.Add(&strip, mask);
}
