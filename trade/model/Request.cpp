#include "trade/model/Request.h"

void CBaseParam::Release(int releaseAnswer) {
    m_releaseAnswer = releaseAnswer != 0;
    delete this;
}

void CReqParam::CopyMembersTo(IReqParam* target) const {
    CopyTo(target);
    target->SetResult(GetResult());
    target->SetResultText(GetResultText());
    target->SetResultCode(GetResultCode());
    target->SetNotifyCallback(GetNotifyCallback());
    target->SetNotifyParam(GetNotifyParam());
    target->SetNotifyWnd(GetNotifyWnd());
    target->SetEntrustTime(m_entrustTime);
    target->SetReportNo(m_reportNo);
    target->SetEntrustNo(m_entrustNo);
    target->SetSerialNo(m_serialNo);
    target->SetRequestNo(GetRequestNo());
}

CCommQuery::~CCommQuery() {
    if (m_answer && ReleasesAnswer())
        m_answer->Release();
}
