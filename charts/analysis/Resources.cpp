/*
 * Builds an image list from a single bitmap, cut into images of the given size, with the mask
 * colour transparent.
 */
#include "charts/analysis/Resources.h"

#include "lang/Lexicana.h"

void LoadImageStrip(CImageList& list, UINT bitmap, CSize image, COLORREF mask) {
    // Drops the former images first, so that a list can be filled again.
    list.DeleteImageList();
    list.Create(image.cx, image.cy, ILC_COLOR24 | ILC_MASK, 1, 1);
    CBitmap strip;
    if (strip.Attach(LanguagePicture(bitmap)))
        list.Add(&strip, mask);
}
