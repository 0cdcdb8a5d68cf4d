#pragma once

// Lets LoadImage and LoadCursor find the library's bitmaps and cursors by number.
void OfferPictures();
