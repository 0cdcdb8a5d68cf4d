#pragma once

class QWebEngineDownloadRequest;

// Asks where to save what a page offers, and says so when that failed. Display thread only.
void SaveDownload(QWebEngineDownloadRequest* download);
