#pragma once

#include <tinyxml.h>

#include <mutex>
#include <string>
#include <unordered_map>

#include "platform/text/CString.h"

// One settings document: GBK text, found by path, stored plain or compressed. A path may be narrowed to the element
// whose attribute `name` equals `value`; an empty name means no such condition. Results are 1 done, 0 not done.
class CMyXmlDocument : public TiXmlDocument {
public:
    CMyXmlDocument() = default;
    CMyXmlDocument(const CMyXmlDocument&) = delete;
    CMyXmlDocument& operator=(const CMyXmlDocument&) = delete;

    int LoadFromResource(int id);
    int LoadFromResource(int id, int compressed);
    // A plain file becomes a compressed one when asked for.
    int LoadFromFile(const CString& path, int compressed, bool secret = false);
    int ReadFile(const CString& path);  // either form; the file stays as it is
    int LoadFromText(const std::string& xml);
    int SaveToFile(const CString& path, int compressed, bool secret = false);  // when modified; stays so on failure
    std::string FileContent(int compressed);

    // Single values are read from several threads while one changes the document: every change of nodes from outside is
    // made under this lock.
    std::recursive_mutex& Lock() { return m_lock; }

    int IsLoaded() const { return m_loaded; }
    int IsModified() const { return m_modified; }
    void SetModified(int modified = 1);  // also after every change of nodes from outside

    TiXmlNode* GetRootNode();                              // the context node, else the root element
    int CountChildren(TiXmlNode* node, const char* name);  // -1 without any child
    int CountChildrenAt(const CString& path, const char* name, const char* value, const char* childName);

    TiXmlNode* FindNode(const CString& path);
    TiXmlNode* FindNodeByAttr(const CString& path, const char* name, const char* value);
    TiXmlNode* FindNodeByInt(const CString& path, const char* name, int value);
    TiXmlNode* FindNodeByDouble(const CString& path, const char* name, double value);
    int SetContextNode(TiXmlNode* node);  // paths are looked up below it first
    int SetContextByPath(const CString& path, const char* name, const char* value);

    CString GetText(const CString& path, const char* name = "", const char* value = "");
    CString GetNodeText(TiXmlNode* node);
    int SetText(const CString& path, const char* text, const char* name = "", const char* value = "");
    int SetNodeText(TiXmlNode* node, const char* text);

    // `out` becomes the default when there is no such element, and empty or 0 when it lacks the attribute.
    int GetInt(int* out, const CString& path, const char* attribute, int absent, const char* name = "",
               const char* value = "");
    int GetDouble(double* out, const CString& path, const char* attribute, double absent, const char* name = "",
                  const char* value = "");
    int GetString(CString* out, const CString& path, const char* attribute, const char* absent, const char* name = "",
                  const char* value = "");
    int GetNodeInt(int* out, TiXmlNode* node, const char* attribute);
    int GetNodeDouble(double* out, TiXmlNode* node, const char* attribute);
    int GetNodeString(CString* out, TiXmlNode* node, const char* attribute, const char* absent);

    int SetInt(const CString& path, const char* attribute, int number, const char* name = "", const char* value = "");
    int SetDouble(const CString& path, const char* attribute, double number, const char* name = "",
                  const char* value = "");
    int SetString(const CString& path, const char* attribute, const char* text, const char* name = "",
                  const char* value = "");
    int SetNodeInt(TiXmlNode* node, const char* attribute, int number);
    int SetNodeDouble(TiXmlNode* node, const char* attribute, double number);
    int SetNodeString(TiXmlNode* node, const char* attribute, const char* text);

private:
    std::string Print(bool compact);
    void ForgetFound();

    int m_modified = 0;
    int m_loaded = 0;
    TiXmlNode* m_context = nullptr;
    std::recursive_mutex m_lock;
    std::unordered_map<std::string, TiXmlNode*> m_found;  // what paths led to, until the next change
};
