#pragma once

#include <cxxabi.h>

#include <QString>
#include <cstdlib>
#include <memory>
#include <typeinfo>

/// The name of an object's own type, for reports.
template <class T>
QString typeNameOf(const T& object) {
  const char* name = typeid(object).name();
  const std::unique_ptr<char, decltype(&std::free)> readable(
      abi::__cxa_demangle(name, nullptr, nullptr, nullptr), &std::free);
  return QString::fromLatin1(readable ? readable.get() : name);
}
