/*
 * Reads quote report settings; without a Highlight element the answer is 0 and both outputs keep
 * what the caller put there.
 */
#include "config/objects/Graph.h"

#include "helpers/text/Elements.h"

int CQxGraphCfg::GetQuoteReportHighlight(int* times, int* span) {
    const TiXmlElement* highlight = m_file->FindNode("//QxGraph/QuoteReport/Highlight");
    if (!highlight)
        return 0;
    *times = IntOf(highlight, "times");
    *span = IntOf(highlight, "span");
    return 1;
}

void CQxGraphCfg::GetQuoteReportDblClickLayout(CString* out) {
    *out = m_file->GetString("//QxGraph/QuoteReport/MouseDBDown", "layoutName");
}
