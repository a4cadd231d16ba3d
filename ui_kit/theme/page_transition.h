#pragma once

class QQuickItem;

/// A page that opens over another grows into its place; one that is uncovered shrinks into it.
enum class PageArrival { Opened, Uncovered };

/// Zooms and fades in a page that has just become the visible one. It can be used meanwhile.
void animatePageArrival(QQuickItem* page, PageArrival arrival);
