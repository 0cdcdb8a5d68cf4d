#pragma once

class AskingPage;
class QWebEngineDownloadRequest;

// Asks where to save what a page offers, and says so when that failed. Display thread only.
void SaveDownload(QWebEngineDownloadRequest* download);
// The same for a page that wants to be printed: as a PDF.
void PrintToFile(AskingPage& page);
