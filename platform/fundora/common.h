#pragma once

// Small interfaces through which long operations report and ask, option listeners, and names that are shown translated.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "geometry/plain.h"

namespace common {

struct MessageFeedback_i {
    virtual ~MessageFeedback_i() = default;
    virtual void Message(const std::string& text) = 0;
};
struct ProcessControl_i {
    virtual ~ProcessControl_i() = default;
    virtual bool IsCancelled() = 0;
    virtual void CloseNotResponding() {}
};
struct ProgressFeedback_i {
    virtual ~ProgressFeedback_i() = default;
    virtual bool SetProgress(int value) = 0;  // percent, or the number of an attempt to reach a server; true: stop
};
struct ErrorFeedback_i {
    virtual ~ErrorFeedback_i() = default;
    virtual void Error(int code) = 0;
};
struct SharingItem_s {  // model sharing: the baselines of one party
    std::string name;
    int status = 0;
    std::string before, after;
};
struct CommonCB_c {
    virtual ~CommonCB_c() = default;
};
bool Register(CommonCB_c&);  // true

// The option registry, implemented by the system. The value type of a listener must be told: std::function<void(bool)>{…}.
struct Option_i {
    virtual ~Option_i() = default;
    virtual std::string GetString(std::string_view name) = 0;
    virtual bool GetBool(std::string_view name) = 0;
    virtual int GetInt(std::string_view name) = 0;
    virtual double GetDouble(std::string_view name) = 0;
    virtual bool IsIntegerDefined(std::string_view name) = 0;
    virtual bool IsDoubleDefined(std::string_view name) = 0;
    virtual bool IsImperialDate() = 0;
    virtual bool IsImperialTime() = 0;
    virtual void AddAllOptionsListener(std::function<void(const std::string&, double)>) = 0;
    virtual void AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>) = 0;
    virtual void AddAllOptionsListener(std::function<void(const std::string&, bool)>) = 0;
    virtual void AddAllOptionsListener(std::function<void(const std::string&, int)>) = 0;
    virtual void AddListener(const std::string& name, std::function<void(double)>) = 0;
    virtual void AddListener(const std::string& name, std::function<void(const std::string&)>) = 0;
    virtual void AddListener(const std::string& name, std::function<void(bool)>) = 0;
    virtual void AddListener(const std::string& name, std::function<void(int)>) = 0;
};

template <class T>
class OptionListenerHandler_c {  // the listeners of one value type; a listener may add others while it runs
public:
    void AddListener(const std::string& name, std::function<void(T)> listener) { byName[name].push_back(std::move(listener)); }
    void AddAllOptionsListener(std::function<void(const std::string&, T)> listener) { forAll.push_back(std::move(listener)); }
    void Notify(const std::string& name, const T& value) const {  // those for all options first
        for (const auto& listener : std::vector(forAll)) listener(name, value);
        if (const auto found = byName.find(name); found != byName.end())
            for (const auto& listener : std::vector(found->second)) listener(value);
    }

private:
    std::vector<std::function<void(const std::string&, T)>> forAll;
    std::map<std::string, std::vector<std::function<void(T)>>> byName;
};

using PropertyNameTranslator_t = std::function<std::string(const std::string& key)>;
bool SetPropertyNameTranslator(PropertyNameTranslator_t);  // true
const PropertyNameTranslator_t& PropertyNameTranslator();  // answers the key itself until one is set

class ParameterizationProperty_c {  // a name with its label; sorts by what the user sees
public:
    explicit ParameterizationProperty_c(PropertyNameTranslator_t translator = {});  // without one: PropertyNameTranslator()
    void SetName(const std::string&);
    const std::string& GetName() const { return name; }
    void SetLabel(const std::string& key);  // also sets the translated label
    const std::string& GetLabel() const { return label; }
    void SetTranslatedLabel(const std::string&);
    const std::string& GetTranslatedLabel() const { return translatedLabel; }

    bool operator==(const ParameterizationProperty_c& other) const {
        return name == other.name && translatedLabel == other.translatedLabel;
    }
    bool operator<(const ParameterizationProperty_c& other) const;
    bool operator>(const ParameterizationProperty_c& other) const { return other < *this; }

private:
    PropertyNameTranslator_t translator;
    std::string name, label, translatedLabel;
};

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);  // null detaches

}  // namespace common
