#pragma once

#include <QVariant>

/// A node of a tree that the service sends as a flat list. Its ids are kept as they came: the number 1 and the text
/// "1" are two nodes.
struct TreeModelItemInfo {
    QVariant uid;
    QVariant pid; // the parent's
    QString name;
    QString pname = {};
    bool hasFather = false;
    bool hasChild = false;
    QList<TreeModelItemInfo> contentAry = {};
};

struct TreeModelInfo {
    QString version;
    QList<TreeModelItemInfo> treenodes;
};

/// Turns the flat list into a tree.
struct ParserOrignTreeData {
    static TreeModelInfo getResultTreeData(const QVariantMap &reply);

    // Its two steps
    static TreeModelInfo parserOrignTreeData(const QVariantMap &reply);
    static TreeModelInfo changeOrignData(const TreeModelInfo &flat);
};
