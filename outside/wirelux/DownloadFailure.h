#pragma once

// The `failed` of a download's progress.
enum DownloadFailure {
    DownloadFailure_None = 0,
    DownloadFailure_Network = 1,    // no answer, silence, or a broken transfer
    DownloadFailure_Untrusted = 2,  // not the file that the sum names, no sum, or an address without encryption
    DownloadFailure_Disk = 3,
};
