#pragma once

#include <QtGlobal>
#include <atomic>
#include <memory>
#include <vector>

/// A large list that is shared, never copied. Two lists are equal when they are the same version, which costs
/// nothing to find out: publish a new one only when something changed.
template <class T>
class SharedList {
 public:
  SharedList() = default;
  SharedList(std::vector<T> items)
      : items_(std::make_shared<const std::vector<T>>(std::move(items))), revision_(++newest()) {}

  /// 0 for the empty list that nothing was published into.
  quint64 revision() const { return revision_; }
  const std::vector<T>& items() const { return *items_; }
  size_t size() const { return items_->size(); }
  bool isEmpty() const { return items_->empty(); }
  const T& operator[](size_t index) const { return (*items_)[index]; }
  auto begin() const { return items_->begin(); }
  auto end() const { return items_->end(); }

  bool operator==(const SharedList& other) const { return revision_ == other.revision_; }

 private:
  static std::atomic<quint64>& newest() {
    static std::atomic<quint64> revision = 0;
    return revision;
  }
  static std::shared_ptr<const std::vector<T>> none() {
    static const auto empty = std::make_shared<const std::vector<T>>();
    return empty;
  }

  std::shared_ptr<const std::vector<T>> items_ = none();
  quint64 revision_ = 0;
};
