#pragma once

class CTechKLineMgr;

// What leads from a chart's security to other modules: the user's own groups, and web pages about it.
void AddToSelfBlock(CTechKLineMgr& chart);
void AddToSelfBlockWithDialog(CTechKLineMgr& chart);
void RemoveFromSelfBlock(CTechKLineMgr& chart);
void ShowBlocksOfStock(CTechKLineMgr& chart);
void OpenWatchAlert(CTechKLineMgr& chart);
void OpenStockNote(CTechKLineMgr& chart);
void OpenStockDiagnosis(CTechKLineMgr& chart);
void OpenContestTrade(CTechKLineMgr& chart);
