#pragma once

#include <functional>
#include <memory>

class QWebEngineProfile;

/// Who looks at the pages: their cookies, and whatever else a page keeps. All of it is in memory alone.
namespace visitor {

/// Of the one who is there now, from the first page on. Each page has to keep it for as long as it lives.
std::shared_ptr<QWebEngineProfile> profile();

/// Prepares the profile of each; given once, before the first page.
void setUp(std::function<void(QWebEngineProfile &)> prepare);

}
