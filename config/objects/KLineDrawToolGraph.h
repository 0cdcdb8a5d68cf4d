/*
 * Keeps drawn chart figures with their names, ids and parameters in the config file. Lists are
 * returned in arrays the caller supplies, where entries with the same index belong together, and
 * existing entries stay in place.
 */
#pragma once

#include "config/KLineDrawToolGraph.h"
#include "config/core/ConfigObject.h"

class CIQXKLineDrawToolGraphCtrl final : public CConfigObject<IQXKLineDrawToolGraph> {
public:
    using CConfigObject::CConfigObject;

    int GetGraphs(CStringArray* names, CStringArray* ownNames, CStringArray* ids) override;
    int GetGraphParams(const CString& id, CStringArray* names, CStringArray* values) override;
    int AddGraph(const CString& name, const CString& ownName, const CString& id, CStringArray* names,
                 CStringArray* values) override;
    int ClearGraphs() override;
    int GetAllGraphParams(CUIntArray* counts, CStringArray* names, CStringArray* values) override;
    int RenamePane(const CString& oldName, const CString& newName) override;
};
