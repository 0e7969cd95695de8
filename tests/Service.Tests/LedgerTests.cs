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
            Assert.Throws<Refusal>(() => Run((_, ledger) => ledger.Pay(type, amount)));
            Assert.Throws<Refusal>(() => Run((_, ledger) => ledger.Charge(type, amount)));
        }
    }

    [Fact]
    public void Payments_stop_at_the_most_that_an_account_can_have()
    {
        const int MaxHalcons = 99_999;

        // Halcons are stones. The ledger returns how many it has really paid.
        Run((_, ledger) => Assert.Equal(MaxHalcons, ledger.Pay(fire_halcon, 150_000)));
        Assert.Equal(MaxHalcons, AmountOf(account, fire_halcon));
    }

    [Fact]
    public void A_refusal_undoes_the_earlier_charges_of_the_same_call()
    {
        const int NotEnoughFame = -20;
        Run((_, ledger) => ledger.Pay(fire_halcon, 10));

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
        // Even after two days, the account has only 60 points. It spends 50 of them, so 10 are left.
        SpendAfterTwoDays(adv_point, 50);

        // Three points are complete, and the next one began a minute ago.
        Service.Advance(TimeSpan.FromMinutes(10));
        var recharged = LoadRecharged(adv_point);
        Assert.Equal(10 + 3, recharged.Amount);
        Assert.Equal(Service.Now.AddMinutes(-1), recharged.PeriodBegan);

        Service.Advance(TimeSpan.FromHours(3));
        Assert.Equal(60, LoadRecharged(adv_point).Amount);
    }

    [Fact]
    public void Adventure_points_above_60_do_not_recharge()
    {
        // The account already has 60 points, and gets 30 more.
        Run((_, ledger) => ledger.Pay(adv_point, 30));
        // It spends five of these 90 points, and time does not bring them back.
        SpendAfterTwoDays(adv_point, 5);
        Service.Advance(TimeSpan.FromHours(3));
        Assert.Equal(60 + 30 - 5, LoadRecharged(adv_point).Amount);

        // With 59 points left, the next one begins to recharge. It takes three minutes.
        SpendAfterTwoDays(adv_point, 26);
        Service.Advance(TimeSpan.FromMinutes(2));
        Assert.Equal(59, LoadRecharged(adv_point).Amount);
    }

    [Fact]
    public void All_three_keys_for_territories_recharge_together_after_eight_hours()
    {
        SpendAfterTwoDays(Territory_key, 3);
        var timeOfSpending = Service.Now;

        // One minute before the end of the eight hours, not even one key is back.
        Service.Advance(TimeSpan.FromMinutes(8 * 60 - 1));
        var recharged = LoadRecharged(Territory_key);
        Assert.Equal(0, recharged.Amount);
        Assert.Equal(timeOfSpending, recharged.PeriodBegan);

        Service.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(3, LoadRecharged(Territory_key).Amount);
    }

    [Fact]
    public void An_item_that_does_not_fit_in_the_bag_is_mailed_unchanged_and_waits_for_a_free_slot()
    {
        const int BagIsFull = -4;
        string mailedItem = "";

        // Grant items until the bag is full and one of them is mailed.
        Run(
            (hero, ledger) =>
            {
                KQ_GearItem item;
                bool isInBag;
                do
                {
                    item = CreateItem(hero, KQ_ItemGradeType.legend);
                    isInBag = ledger.GrantItem(hero, item);
                    // The bag has 60 slots.
                    Assert.InRange(hero.Record.a_vITEMs.Count, 0, 60);
                } while (isInBag);
                mailedItem = Describe(item);
            }
        );

        // The mail cannot be claimed, because the bag is still full.
        var refusal = Assert.Throws<Refusal>(() =>
            Run((hero, ledger) => ledger.CollectMail(FindMailWithItem(), hero, BagIsFull))
        );
        Assert.Equal(BagIsFull, refusal.Result);

        // With a free slot, it can.
        Run((hero, ledger) => ledger.RemoveItem(hero, (KQ_GearItem)hero.Record.a_vITEMs[^1]));
        Run((hero, ledger) => ledger.CollectMail(FindMailWithItem(), hero));
        Run((hero, _) => Assert.Equal(mailedItem, Describe(hero.Record.a_vITEMs[^1])));

        Mail FindMailWithItem() => Mailbox.GetMails(Service, account).Single(mail => mail.Item != null);

        static string Describe(KQ_ItemBase item)
        {
            var options = item.a_dicItemOptions.Select(option => $"{option.Key} {option.Value.a_fOptionRating:F4}");
            return $"{item.a_eGrade} {string.Join(' ', options)}";
        }
    }

    [Fact]
    public void Equipped_locked_and_already_removed_items_cannot_be_removed() =>
        Run(
            (hero, ledger) =>
            {
                // The hero changes to the second gear set, but the weapon stays equipped in the first one.
                var equipped = hero.Record.GetGearItem(KQ_EquipPart.weapon)!;
                hero.Record.a_eGearSetID = KQ_GearSetType.set_1;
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

    [Fact]
    public void A_mail_can_be_claimed_once_and_only_until_it_expires()
    {
        var gift = new Mail("gift", fame, 5);
        // The first two mails expire after the usual time, and the last one never does.
        long claimed = Send(gift);
        long expired = Send(gift);
        long lasting = Send(gift with { Expires = DateTime.MaxValue });

        // This is the last moment to claim the first two mails.
        Service.Advance(Mail.UsualLife);
        Run(
            (hero, ledger) =>
            {
                var mail = Mailbox.Find(Service, account, claimed)!;
                ledger.CollectMail(mail, hero);
                Assert.Throws<Refusal>(() => ledger.CollectMail(mail, hero));
            }
        );
        Assert.Equal(5, AmountOf(account, fame));

        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Null(InService(() => Mailbox.Find(Service, account, expired)));

        // The next hourly reset deletes what has expired.
        Service.Advance(TimeSpan.FromHours(1));
        var storedMails = InService(() =>
            Service.Db.QueryColumn<long>($"SELECT guid FROM mail WHERE heading = 'gift'")
        );
        Assert.Equal([lasting], storedMails);

        long Send(Mail mail)
        {
            long guid = 0;
            Run((_, ledger) => guid = ledger.SendMail(mail));
            return guid;
        }
    }

    [Fact]
    public void A_saved_hero_loads_with_the_same_belongings_and_stats()
    {
        string savedHero = "";
        Run(
            (hero, _) =>
            {
                // Change something of each kind that is saved: items, skills, stages and the ancient set.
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
                record.GetStageDB(10100)!.a_iFailed = 4;
                record.a_vAncientForce!.a_lResources[2] = 9;
                hero.Save();
                savedHero = Describe(hero);
            }
        );

        // This loads the saved hero again.
        Run((hero, _) => Assert.Equal(savedHero, Describe(hero)));

        static string Describe(Hero hero)
        {
            var record = hero.Record;
            var items = record.a_vITEMs.Select(item => $"{hero.ItemRowOf(item).Node}");
            var skills = record.a_dicSKILLs.Values.Select(skill =>
                $"{skill.ToJSON()} {record.IsEquippedSkills(skill)}"
            );
            var stages = record
                .a_dicSTAGEs.Values.OrderBy(stage => stage.a_vStageData!.a_iID)
                .Select(stage => $"{stage.ToJSON()}");
            var materialsOfAncientSet = record.a_vAncientForce!.a_lResources.Select(amount => $"{amount}");
            var stats = Enumerable
                .Range(0, (int)KQ_StatType.Count)
                .Select(stat => $"{record.GetSTAT((KQ_StatType)stat)}");
            return string.Join(
                '\n',
                [$"{record.ToJSON()}", .. items, .. skills, .. stages, .. materialsOfAncientSet, .. stats]
            );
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

    /// <summary>
    /// Lets time pass in which a full resource must not recharge, and then spends some of it. The time to recharge
    /// begins now.
    /// </summary>
    private void SpendAfterTwoDays(KQ_ResourceType type, int amount)
    {
        Service.Advance(TimeSpan.FromDays(2));
        Run((_, ledger) => ledger.Charge(type, amount));
    }

    /// <summary>Returns how much there is now, and when the current recharge has begun.</summary>
    private (int Amount, DateTime PeriodBegan) LoadRecharged(KQ_ResourceType type)
    {
        var recharged = (Amount: 0, PeriodBegan: default(DateTime));
        Run(
            (_, ledger) =>
            {
                // Only a changed resource is in the reply.
                ledger.Pay(type, 1);
                ledger.Charge(type, 1);
                var row = ledger.ChangedResources.Single().Node;
                recharged = (KQ_JSONCtrl.GetINT(row, "Count"), KQ_JSONCtrl.GetDateTime(row, "MaxTime"));
            }
        );
        return recharged;
    }
}
