#pragma once

// Looks that the installation's skin does not use, for the page of FillLooks. False: they could not be loaded.
bool LoadLooks();
