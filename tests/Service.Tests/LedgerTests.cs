using Orvane.Game;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// The ledger pays and charges everything that an account owns. After each step, its entries must add up to what the
/// account has.
/// </summary>
public class LedgerTests : RunningService
{
    private readonly long account;
    private readonly long serial;

    public LedgerTests()
    {
        var player = LogInWithHero("Ada", level: 1);
        account = player.Account;
        serial = player.Hero;
    }

    [Fact]
    public void Invalid_amounts_and_resource_types_are_neither_charged_nor_paid()
    {
        const KQ_ResourceType Unknown = (KQ_ResourceType)999;
        AssertRefused(gold, -1);
        AssertRefused(gold, long.MinValue);
        AssertRefused(gold, Ledger.LargestAmount + 1);

        // The game has a resource type for items, but they are not paid as a number.
        AssertRefused(item, 1);
        AssertRefused(Unknown, 1);

        void AssertRefused(KQ_ResourceType type, long amount)
        {
            Assert.Throws<Refusal>(() => Run((_, ledger) => ledger.Grant(type, amount)));
            Assert.Throws<Refusal>(() => Run((_, ledger) => ledger.Charge(type, amount)));
        }
    }

    [Fact]
    public void Payments_stop_at_the_most_that_an_account_can_have()
    {
        const int MaxHalcons = 99_999;
        long paidHalcons = 0;

        Run((_, ledger) => paidHalcons = ledger.Grant(fire_halcon, MaxHalcons + 50_000));

        Assert.Equal(MaxHalcons, paidHalcons);
        Assert.Equal(MaxHalcons, AmountOf(account, fire_halcon));
    }

    [Fact]
    public void A_refusal_undoes_the_earlier_charges_of_the_same_call()
    {
        const int NotEnoughFame = -20;
        Run((_, ledger) => ledger.Grant(fire_halcon, 10));

        // The account has enough halcons, but no fame. The last argument is the result code for this case.
        var refusal = Assert.Throws<Refusal>(() =>
            Run(
                (_, ledger) =>
                {
                    ledger.Charge(fire_halcon, 9);
                    ledger.Charge(fame, 1, NotEnoughFame);
                }
            )
        );

        Assert.Equal(NotEnoughFame, refusal.Result);
        Assert.Equal(10, AmountOf(account, fire_halcon));
    }

    [Fact]
    public void Adventure_points_recharge_by_one_every_three_minutes_up_to_60()
    {
        // The account begins with 60 points. It has been full for two days, which must not count later.
        Service.AdvanceClock(TimeSpan.FromDays(2));
        Assert.Equal(60, AmountOf(account, adv_point));

        Charge(adv_point, 50);
        Service.AdvanceClock(TimeSpan.FromMinutes(10));
        Assert.Equal(10 + 3, AmountOf(account, adv_point));

        Service.AdvanceClock(TimeSpan.FromHours(3));
        Assert.Equal(60, AmountOf(account, adv_point));
    }

    [Fact]
    public void Adventure_points_do_not_recharge_while_there_are_more_than_60()
    {
        // The account begins with 60 points. Rewards can add more.
        Run((_, ledger) => ledger.Grant(adv_point, 30));
        Charge(adv_point, 5);

        Service.AdvanceClock(TimeSpan.FromDays(2));
        Assert.Equal(60 + 30 - 5, AmountOf(account, adv_point));

        // Now there are 59. The two days do not count, so the next point comes only after three minutes.
        Charge(adv_point, 26);
        Service.AdvanceClock(TimeSpan.FromMinutes(2));
        Assert.Equal(59, AmountOf(account, adv_point));
        Service.AdvanceClock(TimeSpan.FromMinutes(1));
        Assert.Equal(60, AmountOf(account, adv_point));
    }

    [Fact]
    public void All_three_keys_for_territories_recharge_together_after_eight_hours()
    {
        Charge(Territory_key, 3);

        Service.AdvanceClock(TimeSpan.FromHours(8) - TimeSpan.FromMinutes(1));
        Assert.Equal(0, AmountOf(account, Territory_key));

        Service.AdvanceClock(TimeSpan.FromMinutes(1));
        Assert.Equal(3, AmountOf(account, Territory_key));
    }

    /// <summary>The game needs this time to show when the next point or key comes.</summary>
    [Fact]
    public void A_reply_contains_when_the_current_recharge_has_begun()
    {
        // Until the charge, the account is full, so this time must not count.
        Service.AdvanceClock(TimeSpan.FromMinutes(100));
        Charge(adv_point, 50);
        Charge(Territory_key, 3);
        var timeOfCharge = Service.Now;
        Service.AdvanceClock(TimeSpan.FromMinutes(10));

        // A point takes three minutes, so three points are complete, and the fourth began after nine minutes.
        var points = GetReplyRow(adv_point);
        Assert.Equal(13, points.Amount);
        Assert.Equal(timeOfCharge.AddMinutes(9), points.RechargeBegan);

        // All keys take eight hours together.
        var keys = GetReplyRow(Territory_key);
        Assert.Equal(0, keys.Amount);
        Assert.Equal(timeOfCharge, keys.RechargeBegan);
    }

    [Fact]
    public void Items_that_do_not_fit_in_the_bag_are_mailed_together_unchanged_and_wait_for_free_slots()
    {
        const int BagIsFull = -7;
        string[] mailedItems = [GrantItemWithFullBag(), GrantItemWithFullBag()];

        // The mail cannot be claimed, because the bag is still full.
        var refusal = Assert.Throws<Refusal>(() =>
            Run((hero, ledger) => ledger.CollectMail(FindMailWithItem(), hero, BagIsFull))
        );
        Assert.Equal(BagIsFull, refusal.Result);

        foreach (string mailedItem in mailedItems)
        {
            // The hero gives away the last item. Now there is a slot for one of the mailed ones.
            Run((hero, ledger) => ledger.RemoveItem(hero, (KQ_GearItem)hero.Record.a_vITEMs[^1]));
            Run((hero, ledger) => ledger.CollectMail(FindMailWithItem(), hero));
            Run((hero, _) => Assert.Equal(mailedItem, Describe(hero.Record.a_vITEMs[^1])));
        }
    }

    /// <summary>The game can show ten items on cards when a mail is claimed.</summary>
    [Fact]
    public void A_mail_holds_at_most_ten_items_that_did_not_fit_in_the_bag()
    {
        for (int count = 0; count < 12; count++)
            GrantItemWithFullBag();

        Run(
            (_, _) =>
            {
                var mails = Mailbox.GetMails(Service, account).Where(mail => mail.Gear.Count > 0);
                Assert.Equal([10, 2], mails.Select(mail => mail.Gear.Count));
            }
        );
    }

    [Fact]
    public void An_item_that_joins_others_in_a_mail_does_not_expire_with_them()
    {
        // One hour before the mail with the first item expires, another item joins it.
        GrantItemWithFullBag();
        Service.AdvanceClock(Mail.UsualLife - TimeSpan.FromHours(1));
        GrantItemWithFullBag();

        Service.AdvanceClock(TimeSpan.FromHours(2));

        Run((_, _) => Assert.Equal(2, FindMailWithItem().Gear.Count));
    }

    [Fact]
    public void Equipped_locked_and_already_removed_items_cannot_be_removed()
    {
        Run(
            (hero, ledger) =>
            {
                // The weapon is in the first gear set. It counts as equipped even while the second one is in use.
                const KQ_GearSetType secondGearSet = KQ_GearSetType.set_1;
                var equipped = hero.Record.GetGearItem(KQ_EquipPart.weapon)!;
                hero.Record.a_eGearSetID = secondGearSet;

                var locked = CreateItem(hero, KQ_ItemGradeType.rare);
                ledger.GrantItem(hero, locked);
                locked.a_bLock = true;

                var removed = CreateItem(hero, KQ_ItemGradeType.rare);
                ledger.GrantItem(hero, removed);
                ledger.RemoveItem(hero, removed);

                Assert.Throws<Refusal>(() => ledger.RemoveItem(hero, equipped));
                Assert.Throws<Refusal>(() => ledger.RemoveItem(hero, locked));
                Assert.Throws<Refusal>(() => ledger.RemoveItem(hero, removed));
            }
        );
    }

    [Fact]
    public void A_mail_can_be_claimed_only_once()
    {
        long gift = SendMail(new Mail("gift", fame, 5));

        Run(
            (hero, ledger) =>
            {
                var mail = Mailbox.Find(Service, account, gift)!;
                ledger.CollectMail(mail, hero);
                Assert.Throws<Refusal>(() => ledger.CollectMail(mail, hero));
            }
        );

        Assert.Equal(5, AmountOf(account, fame));
    }

    [Fact]
    public void A_mail_can_be_claimed_until_it_expires_and_is_deleted_at_the_next_hour()
    {
        var gift = new Mail("gift", fame, 5);
        long claimed = SendMail(gift);
        long expired = SendMail(gift);
        long everlasting = SendMail(gift with { Expires = DateTime.MaxValue });

        // After 30 days, this is the last moment to claim mail.
        Service.AdvanceClock(Mail.UsualLife);
        Run((hero, ledger) => ledger.CollectMail(Mailbox.Find(Service, account, claimed)!, hero));

        // One second later, the second mail can no longer be claimed.
        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        Assert.Null(InService(() => Mailbox.Find(Service, account, expired)));

        // At the next full hour, it is deleted. Only the mail that never expires is left.
        Service.AdvanceClock(TimeSpan.FromHours(1));
        var storedMails = InService(() =>
            Service.Db.QueryColumn<long>($"SELECT guid FROM mail WHERE heading = 'gift'")
        );
        Assert.Equal([everlasting], storedMails);
    }

    [Fact]
    public void A_saved_hero_loads_with_the_same_belongings_and_stats()
    {
        string savedHero = "";
        Run(
            (hero, _) =>
            {
                ChangeItemsSkillsStagesAndAncientSet(hero);
                hero.Save();
                savedHero = Describe(hero);
            }
        );

        // Each run loads the hero again.
        Run((hero, _) => Assert.Equal(savedHero, Describe(hero)));
    }

    private static void ChangeItemsSkillsStagesAndAncientSet(Hero hero)
    {
        Veterans.RaiseToLevel(hero, 70);
        var record = hero.Record;
        var weapon = record.GetGearItem(KQ_EquipPart.weapon)!;
        weapon.a_iReinforce = 7;
        weapon.a_iTranscendence = 2;
        weapon.a_lEXP = 33;
        weapon.a_bLock = true;
        weapon.UpdateSTATs();
        record.a_eGearSetID = KQ_GearSetType.set_2;
        record.EquipGEAR(weapon, KQ_GearSetType.set_2);
        record.EquipSkill(null, (KQ_SkillSLOT)KQ_SkillGroup.Stun);
        record.GetStageDB(StageIds.Intro)!.a_iFailed = 4;
        record.a_vAncientForce!.a_lResources[2] = 9;
    }

    /// <summary>Returns a text with everything that a hero has.</summary>
    private static string Describe(Hero hero)
    {
        var record = hero.Record;
        var items = record.a_vITEMs.Select(item => $"{hero.ItemRowOf(item).Node}");
        var skills = record.a_dicSKILLs.Values.Select(skill => $"{skill.ToJSON()} {record.IsEquippedSkills(skill)}");
        var stages = record
            .a_dicSTAGEs.Values.OrderBy(stage => stage.a_vStageData!.a_iID)
            .Select(stage => $"{stage.ToJSON()}");
        var materialsOfAncientSet = record.a_vAncientForce!.a_lResources.Select(amount => $"{amount}");
        var stats = Enumerable.Range(0, (int)KQ_StatType.Count).Select(stat => $"{record.GetSTAT((KQ_StatType)stat)}");
        return string.Join(
            '\n',
            [$"{record.ToJSON()}", .. items, .. skills, .. stages, .. materialsOfAncientSet, .. stats]
        );
    }

    /// <summary>Returns the grade and the random options of an item.</summary>
    private static string Describe(KQ_ItemBase item)
    {
        var options = item.a_dicItemOptions.Select(option => $"{option.Key} {option.Value.a_fOptionRating:F4}");
        return $"{item.a_eGrade} {string.Join(' ', options)}";
    }

    private static void FillBag(Hero hero, Ledger ledger)
    {
        while (!hero.Record.IsFullInventory())
        {
            bool isInBag = ledger.GrantItem(hero, CreateItem(hero, KQ_ItemGradeType.legend));
            Assert.True(isInBag);
        }
    }

    /// <summary>Creates an item of the same kind as the first one of the hero.</summary>
    private static KQ_GearItem CreateItem(Hero hero, KQ_ItemGradeType grade) =>
        Items.CreateItem(hero.Record.a_vITEMs[0].a_vItemData!, grade);

    /// <summary>Runs code on the service's thread, and checks that the ledger still adds up.</summary>
    private void Run(Action<Hero, Ledger> work) =>
        InService(() =>
        {
            work(Hero.FindById(Service, serial)!, new Ledger(Service, account, "test"));
            Books.AssertBalanced(Service.Db, account);
        });

    private void Charge(KQ_ResourceType type, int amount) => Run((_, ledger) => ledger.Charge(type, amount));

    /// <summary>Fills the bag, and grants one more item. Returns the description of that item.</summary>
    private string GrantItemWithFullBag()
    {
        string description = "";
        Run(
            (hero, ledger) =>
            {
                FillBag(hero, ledger);
                var item = CreateItem(hero, KQ_ItemGradeType.legend);
                description = Describe(item);

                bool isInBag = ledger.GrantItem(hero, item);
                Assert.False(isInBag);
            }
        );
        return description;
    }

    private Mail FindMailWithItem() => Mailbox.GetMails(Service, account).Single(mail => mail.Gear.Count > 0);

    private long SendMail(Mail mail)
    {
        long guid = 0;
        Run((_, ledger) => guid = ledger.SendMail(mail));
        return guid;
    }

    /// <summary>
    /// Returns what a reply says about a resource: how much there is, and when its recharge has begun.
    /// </summary>
    private (int Amount, DateTime RechargeBegan) GetReplyRow(KQ_ResourceType type)
    {
        var result = (Amount: 0, RechargeBegan: default(DateTime));
        Run(
            (_, ledger) =>
            {
                // Only a changed resource is in the reply.
                ledger.Grant(type, 1);
                ledger.Charge(type, 1);
                var row = ledger.ChangedResources.Single().Node;
                result = (KQ_JSONCtrl.GetINT(row, "Count"), KQ_JSONCtrl.GetDateTime(row, "MaxTime"));
            }
        );
        return result;
    }
}
