#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <utility>

/// Results for the latest keys: several readers look at the same request, one after the other.
template <typename Key, typename Value, std::size_t kKept = 8>
class Recent {
 public:
  template <typename Make>
  const Value& of(const Key& key, Make make) {
    for (const auto& [known, value] : kept_)
      if (value && known == key) return *value;
    auto& place = kept_[next_];
    next_ = (next_ + 1) % kKept;
    place = {key, make()};
    return *place.second;
  }

 private:
  std::array<std::pair<Key, std::optional<Value>>, kKept> kept_;
  std::size_t next_ = 0;
};
