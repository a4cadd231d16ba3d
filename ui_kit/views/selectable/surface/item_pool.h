#pragma once

#include <QPointer>
#include <QQmlComponent>
#include <QQuickItem>
#include <map>
#include <vector>

#include "ui_kit/views/overlay/create_view.h"

/// Views of one kind, made only for what is on screen and used again for what comes next.
template <class Key>
class ItemPool {
 public:
  void setComponent(QQmlComponent* component) {
    component_ = component;
    for (auto& [key, item] : shown_) delete item;
    for (auto& item : spare_) delete item;
    shown_.clear();
    spare_.clear();
  }
  QQmlComponent* component() const { return component_; }

  /// Shows one view for each key. `place(item, key)` gives it its data and its place.
  template <class Place>
  void show(QQuickItem* parent, const std::vector<Key>& keys, const QVariantMap& initial, Place place) {
    if (!component_) return;
    std::map<Key, QPointer<QQuickItem>> now;
    for (const Key& key : keys)
      if (const auto known = shown_.find(key); known != shown_.end()) now.insert(shown_.extract(known));
    for (auto& [key, item] : shown_) {
      if (item) item->setVisible(false);
      spare_.push_back(item);
    }
    shown_ = std::move(now);
    for (const Key& key : keys) {
      QPointer<QQuickItem>& item = shown_[key];
      if (!item && !spare_.empty()) {
        item = spare_.back();
        spare_.pop_back();
      }
      if (!item) item = createView(*component_, parent, initial);
      if (!item) return;
      place(item.data(), key);
      item->setVisible(true);
    }
  }

 private:
  QPointer<QQmlComponent> component_;
  std::map<Key, QPointer<QQuickItem>> shown_;
  std::vector<QPointer<QQuickItem>> spare_;
};
