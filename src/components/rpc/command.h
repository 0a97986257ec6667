#pragma once

// Commands: the functions that component applications call by name. command_catalogue.inc lists them with their arguments. The module
// that owns one defines a plain function and binds it in the same source, outside any namespace:
//
//     int ucmd_create_fitting(int part, std::span<const Vector_c> points) { ... }
//     RPC_COMMAND(ucmd_create_fitting);
//
// The compiler holds its parameters against the catalogue; those at the end that it doesn't need may be left out.
//
//     i f d p ii Rn         int, float, double, Vector_c, any record of that size ("component_client/records.h"); by value or const&
//     &i &d &p &n &ids &pts the same as T& or const T&; qz_list_t, qz_points_t
//     an, a text to read    const char* or std::string_view: a call whose text has no terminator is refused before it runs
//     an, anything else     std::span<T> or std::span<const T> over all n bytes (a text to fill: std::span<char> and component::PutText),
//                           or a T& of n bytes
//
// A count that comes beside an array is the function's to check. What it leaves in arrays and references goes back to the caller.

#include <cstddef>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>

#include "component_client/item.h"

namespace rpc {

using Arguments_t = std::span<const std::span<std::byte>>;  // copies, aligned for any type
using Command_t = std::optional<int> (*)(Arguments_t);      // nullopt: a text has no end

namespace signature {
#define COMMAND(name, arguments) inline constexpr std::string_view name = arguments;
#define PROCEDURE COMMAND
#include "components/rpc/command_catalogue.inc"
#undef PROCEDURE
#undef COMMAND
}  // namespace signature

constexpr std::string_view ArgumentCode(std::string_view codes, size_t index) {  // empty behind the last
    for (; index > 0; --index) codes = codes.find(' ') == codes.npos ? std::string_view() : codes.substr(codes.find(' ') + 1);
    return codes.substr(0, codes.find(' '));
}

constexpr component::Item_s ItemOfCode(std::string_view code) {
    const component::Kind_e kind = code[0] == '&' ? component::Reference : code[0] == 'a' ? component::Array : component::Value;
    if (code[0] == '&' || code[0] == 'a' || code[0] == 'R') code.remove_prefix(1);
    if (code == "i" || code == "f") return {kind, 4};
    if (code == "d" || code == "ii") return {kind, 8};
    if (code == "p") return {kind, 24};
    if (code == "ids") return {kind, 40004};
    if (code == "pts") return {kind, 24008};
    size_t size = 0;
    for (const char digit : code) size = size * 10 + (digit - '0');
    return {kind, size};
}

template <class P>
struct Parameter_s {
    using T = std::remove_cvref_t<P>;
    static constexpr bool isText = std::is_same_v<T, const char*> || std::is_same_v<T, std::string_view>;
    static constexpr bool isSpan = !isText && requires { typename T::element_type; };

    static constexpr bool Fits(std::string_view code) {
        if (code.empty()) return false;
        const component::Item_s item = ItemOfCode(code);
        if constexpr (isText)
            return item.kind == component::Array;
        else if constexpr (isSpan)
            return item.kind != component::Value && item.size % sizeof(typename T::element_type) == 0;
        else
            return std::is_trivially_copyable_v<T> && !std::is_pointer_v<T> && sizeof(T) == item.size &&
                   std::is_floating_point_v<T> == (code == "f" || code == "d" || code == "&d");
    }
    static bool IsSound(std::span<std::byte> bytes) { return !isText || std::memchr(bytes.data(), 0, bytes.size()); }
    static decltype(auto) From(std::span<std::byte> bytes) {
        if constexpr (isText)
            return reinterpret_cast<const char*>(bytes.data());
        else if constexpr (isSpan)
            return T(reinterpret_cast<typename T::pointer>(bytes.data()), bytes.size() / sizeof(typename T::element_type));
        else
            return *reinterpret_cast<T*>(bytes.data());
    }
};

template <const std::string_view& codes, class R, class... P>
std::optional<int> Run(R (*function)(P...), Arguments_t arguments) {
    return [&]<size_t... i>(std::index_sequence<i...>)->std::optional<int> {
        static_assert((Parameter_s<P>::Fits(ArgumentCode(codes, i)) && ...), "the parameters differ from command_catalogue.inc");
        if (!(Parameter_s<P>::IsSound(arguments[i]) && ...)) return std::nullopt;
        if constexpr (std::is_void_v<R>) {
            function(Parameter_s<P>::From(arguments[i])...);
            return 0;
        } else {
            return int(function(Parameter_s<P>::From(arguments[i])...));
        }
    }
    (std::index_sequence_for<P...>());
}

}  // namespace rpc

#define RPC_COMMAND(name) RPC_COMMAND_AS(name, name)

// For names that share one function, or a lambda.
#define RPC_COMMAND_AS(name, ...)                                                                                                         \
    std::optional<int> rpc_command_##name(rpc::Arguments_t arguments) { return rpc::Run<rpc::signature::name>(+__VA_ARGS__, arguments); } \
    static_assert(true)
