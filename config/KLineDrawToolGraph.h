#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// The figures that the user drew on charts, each with its parameters. Every change is written at once.
class IQXKLineDrawToolGraph {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetGraphs(CStringArray* names, CStringArray* ownNames, CStringArray* ids) = 0;
    virtual int GetGraphParams(const CString& id, CStringArray* names, CStringArray* values) = 0;
    virtual int AddGraph(const CString& name, const CString& ownName, const CString& id, CStringArray* names,
                         CStringArray* values) = 0;
    virtual int ClearGraphs() = 0;
    // Of all graphs, one after the other as in the lists of GetGraphs; `counts` tells how many belong to each.
    virtual int GetAllGraphParams(CUIntArray* counts, CStringArray* names, CStringArray* values) = 0;
    virtual int RenamePane(const CString& oldName, const CString& newName) = 0;  // how many graphs stand in it

protected:
    ~IQXKLineDrawToolGraph() = default;
};
