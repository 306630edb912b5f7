#include "app/wallet/CFPaymentDetailsViewController.h"

#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/wallet/CFPaymentDetailTableViewCell.h"
#include "platform/ui/screens/Layout.h"

void CFPaymentDetailsViewController::viewDidLoad()
{
    setTitle("收支明细");
    list = new PagedList(10, std::bind_front(&XGAsyncRequestManager::getmywallet_listWithPage, &api()), this);
    place(list, [this] { return rect(); });
    list->setLook({.highlights = false});
    list->setEmptyNote("shouzhimingxi", "暂无收支明细");
    list->rowHeight = [](int) { return CFPaymentDetailTableViewCell::rowHeight; };
    list->showRows<CFPaymentDetailTableViewCell>([this](int row, CFPaymentDetailTableViewCell &cell) {
        const QVariantMap record = list->entry(row);
        const QString money = record["money"].toString();
        cell.fill(record["change_type"].toString(), record["create_time"].toString(), money,
                  !money.isEmpty() && !money.startsWith('-'));
    });
}

void CFPaymentDetailsViewController::viewWillAppear() { list->loadFirstPage(); }
