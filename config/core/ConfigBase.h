#pragma once

#include <memory>

#include "config/core/MyXmlDocument.h"

// Where a setting is looked for.
enum ConfigLayer {
    anyLayer,        // the user's file, then the installed one, then the default document; the first that answers
    defaultLayer,    // a document of the language library
    installedLayer,  // the file that came with the program
    userLayer,       // the user's own file
};

// A settings file in three layers. Everything is written to the user's layer, which holds only what he changed; the
// elements above a new one are copied there with their attributes. A path may be narrowed to the element whose
// attribute `name` equals `value`. Results are 1 done, 0 not done.
class CConfigBase {
public:
    CConfigBase() = default;
    ~CConfigBase();  // saves what was changed
    CConfigBase(const CConfigBase&) = delete;
    CConfigBase& operator=(const CConfigBase&) = delete;

    // Without a user path the user's file is the installed one's name with "User.xml". Without an installed path the
    // default document serves for both. `secret`: only the user himself may read his file.
    int Load(int resource, const CString& installedPath, const CString& userPath, int compressed, bool secret = false);
    // The user's file alone, on any thread. Load takes it over.
    void ReadAhead(const CString& userPath, int compressed);
    int Reload();  // drops what was not saved; nodes found before are gone
    void ReloadUserFile();
    // The user's layer from and to a file for others, which is none of the settings: what is no document there counts
    // as an empty one, and only the caller tells that it could not be stored.
    void LoadExchanged(const CString& path);
    int StoreExchanged(const CString& path);
    int IsLoaded() const { return m_loaded; }
    int Close(int save) { return save ? Save() : 1; }
    int Save(const CString& path = "");  // 0: changed, but not on disk
    // When the running handler is through: a list that is cleared and filled again is never half on disk.
    void SaveSoon();
    int IsModified() const { return m_user.IsModified(); }
    void SetModified(int modified = 1) { m_user.SetModified(modified); }

    TiXmlElement* FindNode(const CString& path, int layer = anyLayer);
    TiXmlElement* FindNodeByAttr(const CString& path, const char* name, const char* value, int layer = anyLayer);
    TiXmlElement* FindNodeByInt(const CString& path, const char* name, int value, int layer = anyLayer);
    TiXmlElement* FindNodeByDouble(const CString& path, const char* name, double value, int layer = anyLayer);
    // In the installed file or the default document.
    TiXmlElement* FindBuiltInNode(const CString& path, const char* name = "", const char* value = "");
    TiXmlElement* GetRootNode(int layer);
    int SetContextNode(TiXmlNode* node, int layer);
    int SetContextByPath(const CString& path, const char* name, const char* value, int layer);

    // The user's element, made when a lower layer has one at that path; null when none has.
    TiXmlElement* GetOrCreateUserNode(const CString& path, const char* name = "", const char* value = "");
    // The user's element, made below his root when he has none.
    TiXmlElement* AddUserNode(const CString& path, const char* name = "", const char* value = "");
    int RemoveUserNode(const CString& path, const char* name = "", const char* value = "");

    // Changes of the user's elements.
    TiXmlElement* AddChild(TiXmlNode* parent, const char* name);
    TiXmlElement* AddCopy(TiXmlNode* parent, const TiXmlNode& node);  // with all below it
    TiXmlElement* FirstOrNewChild(TiXmlNode* parent, const char* name);
    void ClearChildren(TiXmlNode* node);
    int RemoveNode(TiXmlNode* node);  // of any layer; in a lower one until the next start
    int SetNodeInt(TiXmlNode* node, const char* attribute, int number);
    int SetNodeDouble(TiXmlNode* node, const char* attribute, double number);
    int SetNodeString(TiXmlNode* node, const char* attribute, const char* text);
    int SetNodeText(TiXmlNode* node, const char* text);

    CString GetText(const CString& path, const char* name = "", const char* value = "", int layer = anyLayer);
    int SetText(const CString& path, const char* text, const char* name = "", const char* value = "");

    // The first layer whose element has the attribute answers. The default comes back when the last layer asked has no
    // such element; when it has one without the attribute, 0 or an empty text.
    int GetInt(const CString& path, const char* attribute, int absent, const char* name = "", const char* value = "",
               int layer = anyLayer);
    double GetDouble(const CString& path, const char* attribute, double absent, const char* name = "",
                     const char* value = "", int layer = anyLayer);
    CString GetString(const CString& path, const char* attribute, const char* absent = "", const char* name = "",
                      const char* value = "", int layer = anyLayer);  // an empty text does not count

    // 0: no layer has such an element.
    int SetInt(const CString& path, const char* attribute, int number, const char* name = "", const char* value = "");
    int SetDouble(const CString& path, const char* attribute, double number, const char* name = "",
                  const char* value = "");
    int SetString(const CString& path, const char* attribute, const char* text, const char* name = "",
                  const char* value = "");

private:
    CMyXmlDocument& Document(int layer);
    void LoadUserFile(const CString& path);
    void Attach(std::unique_ptr<TiXmlElement> element, CString path, const TiXmlNode* source);

    template <class Ask>
    void AskLayers(int layer, Ask ask);  // until one answers 1

    CMyXmlDocument m_default;
    CMyXmlDocument m_installed;
    CMyXmlDocument m_user;
    bool m_isReadAhead = false;
    int m_loaded = 0;
    int m_compressed = 0;
    int m_resource = 0;
    CString m_installedPath;
    CString m_userPath;
    bool m_secret = false;
};
