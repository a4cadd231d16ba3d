/*
 * Writes the whole interface out as text, one line for each operation, and hashes that text.
 * Notation turns a type into a short word and goes down into optionals, lists and the fields of
 * records; signature joins the words of a result and its parameters; describeAll walks the
 * operation tables. The order of the rows counts too, so moving one changes the number just as a
 * renamed field does.
 */
#include "bridge/interface_hash.h"

#include <string>

#include "bridge/operations/operation.h"

// It runs once in a program's life, and would take minutes to optimise.
#pragma clang optimize off

namespace {

// Describes how a type travels. Records are spelled out, so that a changed field changes the hash.
template <class T>
struct Notation {
  // The order of the branches matters: bool is also an integral type and would come out as an
  // unsigned integer if it were tested later.
  static std::string text() {
    if constexpr (std::is_void_v<T>) {
      return "none";
    } else if constexpr (std::is_same_v<T, bool>) {
      return "bool";
    } else if constexpr (std::is_floating_point_v<T>) {
      return "f" + std::to_string(sizeof(T) * 8);
    } else if constexpr (std::is_integral_v<T>) {
      // A qint32 gives "i32" and a quint64 gives "u64".
      return (std::is_signed_v<T> ? "i" : "u") + std::to_string(sizeof(T) * 8);
    } else if constexpr (std::is_enum_v<T>) {
      return "enum(" + std::string(memberNames(T{})) + ")";
    } else if constexpr (std::is_base_of_v<EngineHandle, T>) {
      // A handle is described by its kind alone, and has to be caught before the branch for
      // records, which asks for field names.
      return "handle" + std::to_string(int(T::kind));
    } else {
      // The default-made record only supplies the types of its fields; their values are ignored. A
      // record with a qint32 and a QString gives its field names, a colon and then "i32,text,".
      std::string fields = "{" + std::string(T::fieldNames) + ":";
      T{}.visitFields([&](const auto&... field) {
        ((fields += Notation<std::decay_t<decltype(field)>>::text() + ","), ...);
      });
      return fields + "}";
    }
  }
};
template <class T>
struct Notation<std::optional<T>> {
  static std::string text() { return Notation<T>::text() + "?"; }
};
template <class T>
struct Notation<WireList<T>> {
  static std::string text() { return "list(" + Notation<T>::text() + ")"; }
};
template <>
struct Notation<QString> {
  static std::string text() { return "text"; }
};
template <>
struct Notation<QByteArray> {
  static std::string text() { return "bytes"; }
};
template <>
struct Notation<WireMap> {
  static std::string text() { return "map"; }
};
template <>
struct Notation<TokenProvider> {
  static std::string text() { return "callback"; }
};
template <>
struct Notation<ChangeSink> {
  static std::string text() { return "stream"; }
};

// The function pointer is there for deduction only and is null when called.
template <class Result, class... Parameters>
std::string signature(Result (*)(Parameters...), const ReservedOptions& reserved) {
  std::string text = Notation<Result>::text() + "(";
  int arguments = 0;
  // Dashes mark reserved options at their position. With one after the first of two parameters, a
  // bool result, a qint32 and a QString give "bool(i32,-text,)". The comma fold runs from left to
  // right, which keeps the count in step with the parameters.
  text += std::string(reserved.after(0), '-');
  ((text += Notation<std::decay_t<Parameters>>::text() + "," + std::string(reserved.after(++arguments), '-')),
   ...);
  return text + ")";
}

template <class Operation>
void describe(std::string& text) {
  constexpr const OperationInfo& info = Operation::info;
  text += std::to_string(info.id) + " " + info.owner + "." + info.name + (info.hasReceiver ? " of " : " ") +
          std::to_string(int(info.mode)) + std::to_string(int(info.error)) + " " +
          signature(static_cast<typename Operation::Signature*>(nullptr), info.reserved) + "\n";
}

std::string describeAll() {
  std::string text;
// The alias expands to whatever OPERATION means at that moment, so it serves all four tables.
// Static rows differ in the text by lacking " of ".
#define STATIC_OPERATION OPERATION
#define OPERATION(ID, TYPE, NAME, ...) describe<editor_operation::NAME>(text);
#include "bridge/operations/editor_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) describe<multitrack_operation::NAME>(text);
#include "bridge/operations/multitrack_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) describe<cache_operation::NAME>(text);
#include "bridge/operations/waveform_cache_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) describe<engine_operation::NAME>(text);
#include "bridge/operations/engine_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
  return text;
}

}  // namespace

qint32 engineInterfaceHash() {
  static const qint32 hash = [] {
    // The arithmetic is unsigned because it is meant to wrap; the conversion to qint32 keeps the
    // bits.
    quint32 value = 2166136261u;
    for (unsigned char c : describeAll()) value = (value ^ c) * 16777619u;
    return qint32(value);
  }();
  return hash;
}
