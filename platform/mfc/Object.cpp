/*
 * Answers at run time whether an object is of a class, by walking the class records.
 */
#include "platform/mfc/Object.h"

// The root's null base ends that walk.
const CRuntimeClass CObject::classCObject = {"CObject", static_cast<int>(sizeof(CObject)), nullptr, nullptr};

// A class counts as derived from itself.
BOOL CRuntimeClass::IsDerivedFrom(const CRuntimeClass* base) const {
    for (const CRuntimeClass* type = this; type; type = type->m_pBaseClass) {
        if (type == base)
            return TRUE;
    }
    return FALSE;
}

CObject* DowncastObject(const CRuntimeClass* type, const CObject* object) {
    return object && object->IsKindOf(type) ? const_cast<CObject*>(object) : nullptr;
}
