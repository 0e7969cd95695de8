namespace Orvane.Service;

/// <summary>What a package gives at once, day by day and level by level.</summary>
internal static class Packages
{
    /// <summary>Gives the purchase as it stands afterwards.</summary>
    public static Purchase Open(Ledger ledger, Hero hero, Purchase bought)
    {
        var package = bought.Row;
        if (package.Buff > 0)
            Buffs.Grant(hero, package.Buff);
        foreach (var part in GoodsOf(hero.Service, package))
        {
            if (package.Days > 0)
            {
                Post(ledger, MailOf(part, "text_key_mail_package_daily"));
            }
            else if (part.Goods == KQ_ShopGoodsType.item)
            {
                Catalogue
                    .Draw(hero, part)
                    .ForEach(piece => Post(ledger, Mail.WithItem(piece.Item!, "text_key_mail_package")));
            }
            else
            {
                Catalogue.Deliver(ledger, hero, part);
            }
        }

        return SendUpTo(ledger, bought, hero.Level);
    }

    /// <summary>
    /// The percentage that the club adds to all goods of the odin tab; 0 for an account that is no member.
    /// </summary>
    public static float ClubShare(LocalService service, Func<ShopRow, Purchase> purchases) =>
        Catalogue
            .Rows(service)
            .FirstOrDefault(row => row.Goods == KQ_ShopGoodsType.bonus_odin && purchases(row).DaysLeft(service.Now) > 0)
            ?.BuffValue
        ?? 0;

    /// <summary>
    /// The level of the next reward, or of the last when all have been sent; 0 for a row without any.
    /// </summary>
    public static int NextLevel(LocalService service, Purchase bought)
    {
        var levels = Catalogue.PartsOf(service, bought.Row).Select(part => part.Rank).Order().ToList();
        return levels.FirstOrDefault(level => level > bought.Level, levels.LastOrDefault());
    }

    /// <summary>
    /// What a leap of the date would end keeps the days that it had left: the date may be a wrong one. Packages need no
    /// such care, for the supplies of the days that were leapt over come by mail.
    /// </summary>
    [EventListener]
    private static void KeepClub(DateJumped leap)
    {
        var today = leap.Service.Now.Date;
        int leaptOver = (today - (leap.Service.Now - leap.By).Date).Days;
        foreach (var club in Catalogue.Rows(leap.Service).Where(row => row.Goods == KQ_ShopGoodsType.bonus_odin))
        {
            var over = today.AddDays(1 - club.Days);
            leap.Service.Db.Execute(
                $"""
                UPDATE shop_purchase SET last = datetime(last, {leaptOver} || ' days')
                WHERE shop_id = {club.Id} AND last < {over} AND last >= {over.AddDays(-leaptOver)}
                """
            );
        }
    }

    [EventListener]
    private static void SendSupplies(DailyReset reset)
    {
        foreach (var package in Catalogue.Rows(reset.Service).Where(row => row.Days > 0))
        {
            var parts = GoodsOf(reset.Service, package);
            var since = reset.At.AddDays(1 - package.Days);
            foreach (
                long account in reset.Service.Db.QueryColumn<long>(
                    $"SELECT account FROM shop_purchase WHERE shop_id = {package.Id} AND last >= {since} AND last < {reset.At}"
                )
            )
            {
                foreach (var part in parts)
                    Post(new Ledger(reset.Service, account, "supply"), MailOf(part, "text_key_mail_package_daily"));
            }
        }
    }

    [EventListener]
    private static void SendLevelRewards(LevelGained gained)
    {
        var (service, account) = (gained.Ledger.Service, gained.Ledger.Account);
        var purchases = Purchase.AllOf(service.Db, account);
        foreach (
            var bought in Catalogue.Rows(service).Where(row => row.Tab == KQ_ShopTabType.package).Select(purchases)
        )
        {
            if (bought.Count > 0 && SendUpTo(gained.Ledger, bought, gained.Level) is var after && after != bought)
                after.Save(service.Db, account);
        }
    }

    private static Purchase SendUpTo(Ledger ledger, Purchase bought, int level)
    {
        var due = Catalogue
            .PartsOf(ledger.Service, bought.Row)
            .FindAll(part => part.Rank > bought.Level && part.Rank <= level);
        due.ForEach(part => Post(ledger, MailOf(part, "text_key_mail_package_level") with { Title = $"{part.Rank}" }));
        return due.Count == 0 ? bought : bought with { Level = level };
    }

    /// <summary>The parts that are handed over whatever the level.</summary>
    private static List<ShopRow> GoodsOf(LocalService service, ShopRow package) =>
        Catalogue.PartsOf(service, package).FindAll(part => part is { Rank: 0, Goods: not KQ_ShopGoodsType.buff });

    private static Mail MailOf(ShopRow part, string heading) => new(heading, part.GrantedResource!.Value, part.Count);

    // What has been paid for waits however long the player stays away.
    private static void Post(Ledger ledger, Mail mail)
    {
        ledger.SendAndNotify(mail with { Expires = DateTime.MaxValue });
        ledger.MailNotice |= KQ_MailPreviewMsgType.Package;
    }
}
