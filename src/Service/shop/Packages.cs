namespace Orvane.Service;

/// <summary>
/// Gives players what they have bought with a package: some of it at once, some every day, and some when a hero reaches
/// certain levels.
/// </summary>
internal static class Packages
{
    private const string DailyMailHeading = "text_key_mail_package_daily";

    /// <summary>
    /// Gives the contents of a package that has just been bought. Some of them come at once, some every day, and some
    /// when a hero reaches certain levels. Returns the purchase with the level up to which its rewards have been sent.
    /// </summary>
    public static Purchase GiveContents(Ledger ledger, Hero hero, Purchase purchase)
    {
        var package = purchase.Row;
        if (package.Buff > 0)
            Buffs.Start(hero, package.Buff);

        foreach (var part in GetGoods(hero.Service, package))
        {
            // The goods of the first day are sent now, and those of the other days at each daily reset.
            if (package.Days > 0)
                SendMail(ledger, CreateMail(part, DailyMailHeading));
            else if (part.Goods == KQ_ShopGoodsType.item)
                SendDrawnItems(ledger, hero, part);
            else
                Catalogue.Deliver(ledger, hero, part);
        }

        return SendRewardsUpToLevel(ledger, purchase, hero.Level);
    }

    /// <summary>
    /// Returns by how many per cent the odin that an account buys is raised because its player is a member of the club,
    /// or 0 without a membership.
    /// </summary>
    public static float GetClubBonusPercent(LocalService service, PurchaseHistory purchases)
    {
        var membership = GetClubRows(service).FirstOrDefault(row => purchases.Get(row).DaysLeft(service.Now) > 0);
        return membership?.BuffValue ?? 0;
    }

    /// <summary>
    /// Returns the level at which a package gives its next reward, or its last one if all have been sent. Returns 0 for
    /// a row without such rewards.
    /// </summary>
    public static int NextRewardLevel(LocalService service, Purchase purchase)
    {
        var levels = Catalogue.PartsOf(service, purchase.Row).Select(part => part.RequiredLevel).Order().ToList();
        return levels.FirstOrDefault(level => level > purchase.Level, defaultValue: levels.LastOrDefault());
    }

    /// <summary>
    /// Sends the daily goods of all packages. Those of missed days are sent too, because the player has paid for them.
    /// </summary>
    [EventListener]
    private static void SendDailyGoods(DailyReset reset)
    {
        for (var day = reset.Previous.AddDays(1); day <= reset.At; day = day.AddDays(1))
            SendGoodsOfDay(reset.Service, day);
    }

    /// <summary>
    /// Sends the goods of one day to all players who have bought a package that gives some every day for a while.
    /// </summary>
    private static void SendGoodsOfDay(LocalService service, DateTime day)
    {
        foreach (var package in Catalogue.Rows(service).Where(row => row.Days > 0))
        {
            // A package of 3 days that was bought on Monday also gives goods on Tuesday and Wednesday. Monday's goods
            // came with the purchase.
            var parts = GetGoods(service, package);
            var earliestPurchase = day.AddDays(1 - package.Days);
            var accounts = service.Db.QueryColumn<long>(
                $"SELECT account FROM shop_purchase WHERE shop_id = {package.Id} AND last >= {earliestPurchase} AND last < {day}"
            );
            foreach (long account in accounts)
            {
                var ledger = new Ledger(service, account, "supply");
                foreach (var part in parts)
                    SendMail(ledger, CreateMail(part, DailyMailHeading));
            }
        }
    }

    /// <summary>Sends the rewards for a new level from all packages that the player has bought.</summary>
    [EventListener]
    private static void SendLevelRewards(LevelGained gained)
    {
        var service = gained.Ledger.Service;
        long account = gained.Ledger.Account;
        var purchases = PurchaseHistory.Load(service.Db, account);
        foreach (var package in Catalogue.Rows(service).Where(row => row.Tab == KQ_ShopTabType.package))
        {
            var purchase = purchases.Get(package);
            if (purchase.Count == 0)
                continue;

            var updatedPurchase = SendRewardsUpToLevel(gained.Ledger, purchase, gained.Level);
            if (updatedPurchase != purchase)
                updatedPurchase.Save(service.Db, account);
        }
    }

    /// <summary>
    /// Sends the rewards that a package gives for reaching levels, up to a certain level. Leaves out those that have
    /// been sent before. Returns the purchase with the new level, or unchanged if nothing was sent.
    /// </summary>
    private static Purchase SendRewardsUpToLevel(Ledger ledger, Purchase purchase, int level)
    {
        var newRewards = Catalogue
            .PartsOf(ledger.Service, purchase.Row)
            .FindAll(part => part.RequiredLevel > purchase.Level && part.RequiredLevel <= level);
        foreach (var reward in newRewards)
        {
            // Clients put the level into the text of the mail.
            var mail = CreateMail(reward, "text_key_mail_package_level") with { Title = $"{reward.RequiredLevel}" };
            SendMail(ledger, mail);
        }

        return newRewards.Count == 0 ? purchase : purchase with { Level = level };
    }

    private static IEnumerable<ShopRow> GetClubRows(LocalService service) =>
        Catalogue.Rows(service).Where(row => row.Goods == KQ_ShopGoodsType.bonus_odin);

    /// <summary>Returns the goods of a package that do not depend on the hero's level.</summary>
    private static List<ShopRow> GetGoods(LocalService service, ShopRow package) =>
        Catalogue.PartsOf(service, package).FindAll(part => part is { Rank: 0, Goods: not KQ_ShopGoodsType.buff });

    private static void SendDrawnItems(Ledger ledger, Hero hero, ShopRow part)
    {
        foreach (var prize in Catalogue.DrawPrizes(hero, part))
            SendMail(ledger, Mail.WithItem(prize.Item!, "text_key_mail_package"));
    }

    private static Mail CreateMail(ShopRow part, string heading) =>
        new(heading, part.GrantedResource!.Value, part.Count);

    /// <summary>Sends a mail that never expires, because the player has paid for its contents.</summary>
    private static void SendMail(Ledger ledger, Mail mail)
    {
        ledger.SendMailAndNotify(mail with { Expires = DateTime.MaxValue });
        ledger.MailNotice |= KQ_MailPreviewMsgType.Package;
    }
}
