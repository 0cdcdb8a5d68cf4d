/*
 * Stores figures drawn on a chart as Graph elements with Param children and returns them as
 * parallel string arrays. Adding, clearing and renaming work on the user's layer, while the
 * readers search without naming a layer. Changes are followed by SaveSoon.
 */
#include "config/objects/KLineDrawToolGraph.h"

#include "helpers/text/Elements.h"

namespace {

constexpr char c_data[] = "//GraphData";

// Appends to both arrays in step, so equal indexes belong together. The result counts just the
// parameters added by this call, not the array size, which lets GetAllGraphParams tell the figures
// apart.
int ReadParams(TiXmlElement* graph, CStringArray* names, CStringArray* values) {
    int count = 0;
    for (const TiXmlElement* param : ChildrenOf(graph, "Param")) {
        if (TextOf(param, "name").IsEmpty())
            continue;
        names->Add(TextOf(param, "name"));
        values->Add(TextOf(param, "value"));
        ++count;
    }
    return count;
}

}  // namespace

int CIQXKLineDrawToolGraphCtrl::GetGraphs(CStringArray* names, CStringArray* ownNames, CStringArray* ids) {
    for (const TiXmlElement* graph : ChildrenOf(m_file->FindNode(c_data), "Graph")) {
        // A figure without a name is left out of all three arrays, which keeps their indexes
        // aligned.
        if (TextOf(graph, "graph_name").IsEmpty())
            continue;
        names->Add(TextOf(graph, "graph_name"));
        ownNames->Add(TextOf(graph, "graph_name_self"));
        ids->Add(TextOf(graph, "graph_id"));
    }
    // This is the array's size, so entries the caller left in it are counted too.
    return static_cast<int>(names->GetSize());
}

int CIQXKLineDrawToolGraphCtrl::GetGraphParams(const CString& id, CStringArray* names, CStringArray* values) {
    return ReadParams(m_file->FindNodeByAttr("//GraphData/Graph", "graph_id", id), names, values);
}

// The names and values of all figures run on in two flat arrays. Counts of 2 and 3 mean that
// entries 0 to 1 belong to the first figure and 2 to 4 to the second.
int CIQXKLineDrawToolGraphCtrl::GetAllGraphParams(CUIntArray* counts, CStringArray* names, CStringArray* values) {
    for (TiXmlElement* graph : ChildrenOf(m_file->FindNode(c_data), "Graph")) {
        // The same test as in GetGraphs, so that count i belongs to figure i of that list.
        if (!TextOf(graph, "graph_name").IsEmpty())
            counts->Add(ReadParams(graph, names, values));
    }
    return static_cast<int>(counts->GetSize());
}

int CIQXKLineDrawToolGraphCtrl::AddGraph(const CString& name, const CString& ownName, const CString& id,
                                         CStringArray* names, CStringArray* values) {
    // Checked before anything is created, so a short list of values leaves the file unchanged.
    if (values->GetSize() < names->GetSize())
        return 0;
    // Looked for by a path it would take a walk through all figures, for each of them.
    TiXmlElement* data = m_file->FirstOrNewChild(m_file->GetRootNode(userLayer), "GraphData");
    TiXmlElement* graph = m_file->AddChild(data, "Graph");
    m_file->SetNodeString(graph, "graph_name", name);
    m_file->SetNodeString(graph, "graph_name_self", ownName);
    m_file->SetNodeString(graph, "graph_id", id);
    for (INT_PTR i = 0; i < names->GetSize(); ++i) {
        TiXmlElement* param = m_file->AddChild(graph, "Param");
        m_file->SetNodeString(param, "name", (*names)[i]);
        m_file->SetNodeString(param, "value", (*values)[i]);
    }
    m_file->SaveSoon();
    return 1;
}

int CIQXKLineDrawToolGraphCtrl::ClearGraphs() {
    // Without figures in the user's layer nothing is changed and no save is asked for.
    if (TiXmlElement* data = m_file->FindNode(c_data, userLayer)) {
        m_file->ClearChildren(data);
        m_file->SaveSoon();
    }
    return 0;
}

int CIQXKLineDrawToolGraphCtrl::RenamePane(const CString& oldName, const CString& newName) {
    int count = 0;
    for (TiXmlElement* graph : ChildrenOf(m_file->FindNode(c_data, userLayer), "Graph")) {
        for (TiXmlElement* param : ChildrenOf(graph, "Param")) {
            // Just the parameter that names the pane is compared, and the whole value must match.
            if (TextOf(param, "name") == "KLineImp_name" && TextOf(param, "value") == oldName)
                count += m_file->SetNodeString(param, "value", newName);
        }
    }
    if (count)
        m_file->SaveSoon();
    return count;
}
