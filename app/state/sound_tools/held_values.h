#pragma once

#include <QString>
#include <map>

/// Values of controls that are in somebody's hand. They are shown in place of the stored ones until the last
/// change was answered; then the control shows what is stored, whatever became of it.
template <class Value>
class HeldValues {
 public:
  /// Answers the change's number, for `answered()`.
  quint64 hold(const QString& control, Value value) {
    held_[control] = {value, ++changes_};
    return changes_;
  }
  /// Nothing when the control has been moved since.
  void answered(const QString& control, quint64 change) {
    const auto held = held_.find(control);
    if (held != held_.end() && held->second.change == change) held_.erase(held);
  }
  Value shown(const QString& control, Value stored) const {
    const auto held = held_.find(control);
    return held == held_.end() ? stored : held->second.value;
  }

 private:
  struct Held {
    Value value;
    quint64 change = 0;
  };
  std::map<QString, Held> held_;
  quint64 changes_ = 0;
};
