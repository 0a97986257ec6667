#include "fenestra/binding.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "fenestra/guard.h"
#include "fenestra/inside/callbacks.h"
#include "fundora/log.h"

// Only here are they weak: elsewhere a reference to them pulls them out of their library.
#pragma weak da_userfunc
#pragma weak da_structsizes
#pragma weak DaDialogs

namespace {

using Callbacks_t = std::unordered_map<std::string_view, da_handler_t>;

void AddRows(Callbacks_t& callbacks, const da_userfunc_entry_t* rows) {
    for (; rows && rows->name; ++rows) callbacks.emplace(rows->name, rows->handler);  // the first one stays
}

const Callbacks_t& SystemCallbacks() {
    static const Callbacks_t callbacks = [] {
        Callbacks_t found;
        AddRows(found, da_userfunc);
        return found;
    }();
    return callbacks;
}

Callbacks_t& OtherCallbacks() {
    static Callbacks_t callbacks;
    return callbacks;
}

}  // namespace

void da_addcallbacks(const da_userfunc_entry_t* rows) {
    for (; rows && rows->name; ++rows) OtherCallbacks()[rows->name] = rows->handler;
}

da_handler_t da_findcallback(const char* name) {
    if (!name || !*name) return nullptr;
    for (const Callbacks_t* callbacks : {&SystemCallbacks(), const_cast<const Callbacks_t*>(&OtherCallbacks())})
        if (const auto found = callbacks->find(name); found != callbacks->end()) return found->second;
    return nullptr;
}

intptr_t da_call(da_handler_t handler, da_kind_e kind, std::initializer_list<intptr_t> values) {
    if (!handler) return 0;
    da_args_t args{kind, {}};
    std::copy_n(values.begin(), std::min(values.size(), args.value.size()), args.value.begin());
    intptr_t answer = 0;
    fenestra::Guarded([&] { answer = handler(args); });
    return answer;
}

namespace fenestra {

da_handler_t FindHandler(const Object_s& object, std::string_view attribute) {
    for (const std::string& name : {'P' + std::string(attribute), std::string(attribute)}) {
        const da_value* value = object.Find(name);
        if (!value) continue;
        if (const auto function = std::get_if<da_handler_t>(&value->content)) return *function;
        const std::string callback = ToText(*value);
        if (callback.empty()) continue;
        if (const da_handler_t found = da_findcallback(callback.c_str())) return found;
        static std::unordered_set<std::string> missing;
        if (missing.insert(callback).second)
            logPrintf(2, "Warning: callback %s of %s %s is bound nowhere\n", callback.c_str(), object.cls->c_str(), object.Name().c_str());
    }
    return nullptr;
}

std::string ParameterOf(const Object_s& object, std::string_view attribute, std::string_view own) {
    const std::string parameter = object.Text(std::string(attribute) + "PARAMETER");
    return parameter == "\2" ? std::string(own) : parameter;
}

intptr_t CallHook(std::string_view hook, da_kind_e kind, std::initializer_list<intptr_t> values, intptr_t standard) {
    const Object_s* globals = SearchRoot("globals", "globals");
    const da_handler_t handler = globals ? FindHandler(*globals, hook) : nullptr;
    return handler ? da_call(handler, kind, values) : standard;
}

const da_field_t* FindDialogFields(std::string_view definition) {
    static const auto dialogs = [] {
        std::unordered_map<std::string_view, const da_field_t*> found;
        for (const da_dialog_t* row = DaDialogs; row && row->dialog; ++row) found.emplace(row->dialog, row->fields);
        return found;
    }();
    const auto found = dialogs.find(definition);
    return found != dialogs.end() ? found->second : nullptr;
}

int FindRecordSize(std::string_view record) {
    static const auto sizes = [] {
        std::unordered_map<std::string_view, int> found;
        for (const da_structsize_t* row = da_structsizes; row && row->name; ++row) found.emplace(row->name, row->size);
        return found;
    }();
    const auto found = sizes.find(record);
    return found != sizes.end() ? found->second : 0;
}

}  // namespace fenestra
