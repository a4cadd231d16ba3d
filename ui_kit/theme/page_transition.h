#pragma once

class QQuickItem;

/// A page that opens over another grows into its place; one that is uncovered shrinks into it. One that shows
/// the same thing in another way stays where it is.
enum class PageArrival { Opened, Uncovered, Switched };

/// Fades in a page that has just become the visible one. It can be used meanwhile.
void animatePageArrival(QQuickItem* page, PageArrival arrival);
