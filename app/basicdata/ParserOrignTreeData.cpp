#include "app/basicdata/ParserOrignTreeData.h"

#include <QHash>
#include <QSet>

namespace {

using Key = std::pair<bool, QString>;
using Nodes = QList<TreeModelItemInfo>;

Key keyOf(const QVariant &id) { return {id.typeId() == QMetaType::QString, id.toString()}; }

// Takes what it places, so that a circle of parents comes to an end.
TreeModelItemInfo withChildren(TreeModelItemInfo node, QHash<Key, Nodes> &byParent)
{
    for (const TreeModelItemInfo &child : byParent.take(keyOf(node.uid)))
        node.contentAry.append(withChildren(child, byParent));
    node.hasChild = !node.contentAry.isEmpty();
    return node;
}

}

TreeModelInfo ParserOrignTreeData::getResultTreeData(const QVariantMap &reply)
{
    return changeOrignData(parserOrignTreeData(reply));
}

TreeModelInfo ParserOrignTreeData::parserOrignTreeData(const QVariantMap &reply)
{
    const QVariantMap response = reply["success_response"].toMap();
    TreeModelInfo tree{response["version"].toString(), {}};
    for (const QVariant &value : response["treenodes"].toList()) {
        const QVariantMap node = value.toMap();
        tree.treenodes.append({.uid = node["id"], .pid = node["pid"], .name = node["name"].toString()});
    }
    return tree;
}

TreeModelInfo ParserOrignTreeData::changeOrignData(const TreeModelInfo &flat)
{
    QSet<Key> ids;
    for (const TreeModelItemInfo &node : flat.treenodes)
        if (!node.uid.isNull())
            ids.insert(keyOf(node.uid));

    Nodes roots;
    QHash<Key, Nodes> byParent;
    for (TreeModelItemInfo node : flat.treenodes) {
        const Key parent = keyOf(node.pid);
        // Some lists name a root as its own parent.
        node.hasFather = !node.pid.isNull() && parent != keyOf(node.uid) && ids.contains(parent);
        (node.hasFather ? byParent[parent] : roots).append(node);
    }
    for (TreeModelItemInfo &root : roots)
        root = withChildren(root, byParent);
    return {flat.version, roots};
}
