#pragma once

#include <QtGlobal>
#include <memory>

/// Tells whether somebody else made another composition the current one, for example while the assistant
/// answers. What is done in a scope that carries this context doesn't count. Made by EditQueue.
class CompositionContext {
 public:
  bool isCurrent() const { return seen_ == *newest_; }

 private:
  friend class EditQueue;
  explicit CompositionContext(std::shared_ptr<const quint64> newest)
      : newest_(std::move(newest)), seen_(*newest_) {}

  std::shared_ptr<const quint64> newest_;
  quint64 seen_;
};
