#pragma once

#include "common/Records.h"
#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Text parameters of a diagram and of the messages between diagrams. The creator owns the set, also on the stack.
class IDrawBaseParam {
public:
    virtual ~IDrawBaseParam() = default;
    virtual void SetString(const CString& key, const CString& value) = 0;
    virtual void SetInt(const CString& key, int value) = 0;
    virtual void SetCodeID(const common::CodeID& code) = 0;  // under "code", with market and type
    virtual CString GetString(const CString& key, const CString& absent) = 0;
    virtual int GetInt(const CString& key, int absent) = 0;  // absent or empty: the default
    virtual double GetDouble(const CString& key, double absent) = 0;
    // An absent or unreadable code empties `out` and is not ok.
    virtual common::Result GetCodeID(common::CodeID& out) = 0;
    virtual POSITION GetStartPosition() = 0;
    virtual void GetNextAssoc(POSITION& position, CString& key, CString& value) = 0;
};

class PLOTBASE_API CDrawBaseParam : public IDrawBaseParam {
public:
    void SetString(const CString& key, const CString& value) override;
    void SetInt(const CString& key, int value) override;
    void SetCodeID(const common::CodeID& code) override;
    CString GetString(const CString& key, const CString& absent) override;
    int GetInt(const CString& key, int absent) override;
    double GetDouble(const CString& key, double absent) override;
    common::Result GetCodeID(common::CodeID& out) override;
    POSITION GetStartPosition() override;
    void GetNextAssoc(POSITION& position, CString& key, CString& value) override;

private:
    CMapStringToString m_values;
};
