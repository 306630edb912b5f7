/*
 * Constructs the page as a plain QWidget under its parent.
 */
#include "platform/ui/WebPage.h"

WebPage::WebPage(QWidget *parent) : QWidget(parent) {}
