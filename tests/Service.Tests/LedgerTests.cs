using Orvane.Game;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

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

    [Theory]
    [InlineData(gold, -1)]
    [InlineData(gold, long.MinValue)]
    [InlineData(gold, Ledger.LargestAmount + 1)]
    [InlineData(item, 1)]
    [InlineData((KQ_ResourceType)999, 1)]
    public void Invalid_amounts_and_resource_types_are_neither_charged_nor_paid(KQ_ResourceType type, long amount)
    {
        Assert.Throws<Refusal>(() => With((_, ledger) => ledger.Pay(type, amount)));
        Assert.Throws<Refusal>(() => With((_, ledger) => ledger.Charge(type, amount)));
    }

    [Fact]
    public void A_refusal_refunds_earlier_charges_and_payments_are_capped()
    {
        With((_, ledger) => Assert.Equal(99_999, ledger.Pay(fire_halcon, 150_000)));
        var refusal = Assert.Throws<Refusal>(() =>
            With(
                (_, ledger) =>
                {
                    ledger.Charge(fire_halcon, 9);
                    ledger.Charge(fame, 1, errorCode: -20);
                }
            )
        );

        Assert.Equal(-20, refusal.Result);
        With((_, ledger) => Assert.Equal(99_999, ledger.AmountOf(fire_halcon)));
    }

    [Theory]
    [InlineData(adv_point, 0, 50, 10, 13, 1)]
    [InlineData(adv_point, 0, 50, 180, 60, 0)]
    [InlineData(adv_point, 30, 5, 180, 85, 0)]
    [InlineData(adv_point, 30, 31, 2, 59, 2)]
    [InlineData(Territory_key, 0, 3, 479, 0, 479)]
    [InlineData(Territory_key, 0, 3, 480, 3, 0)]
    public void Recharging_adds_one_per_period_up_to_the_maximum_and_keeps_the_started_period(
        KQ_ResourceType type,
        int gift,
        int spent,
        int minutes,
        int amount,
        int minutesIntoPeriod
    )
    {
        // A resource that is at its cap does not regenerate.
        Service.Advance(TimeSpan.FromDays(2));
        With((_, ledger) => ledger.Pay(type, gift));
        With((_, ledger) => ledger.Charge(type, spent));
        Service.Advance(TimeSpan.FromMinutes(minutes));

        With(
            (_, ledger) =>
            {
                ledger.Pay(type, 1);
                ledger.Charge(type, 1);
                var row = ledger.ChangedResources.Single().Node;
                Assert.Equal(amount, KQ_JSONCtrl.GetINT(row, "Count"));
                if (amount + 1 < KQ_ResourceData.GetResourcesCountMax(type))
                    Assert.Equal(Service.Now.AddMinutes(-minutesIntoPeriod), KQ_JSONCtrl.GetDateTime(row, "MaxTime"));
            }
        );
    }

    [Fact]
    public void An_item_that_does_not_fit_in_the_bag_is_mailed_unchanged_and_waits_for_a_free_slot()
    {
        string sent = "";
        With(
            (hero, ledger) =>
            {
                KQ_GearItem piece;
                while (
                    ledger.GrantItem(
                        hero,
                        piece = Items.CreateItem(hero.Record.a_vITEMs[0].a_vItemData!, KQ_ItemGradeType.legend)
                    )
                )
                {
                    Assert.InRange(hero.Record.a_vITEMs.Count, 0, 60);
                }
                sent = Describe(piece);
            }
        );
        Mail Waiting() => Mailbox.GetMails(Service, account).Single(mail => mail.Item != null);

        Assert.Equal(
            -4,
            Assert
                .Throws<Refusal>(() => With((hero, ledger) => ledger.CollectMail(Waiting(), hero, errorCode: -4)))
                .Result
        );
        With((hero, ledger) => ledger.RemoveItem(hero, (KQ_GearItem)hero.Record.a_vITEMs[^1]));
        With((hero, ledger) => ledger.CollectMail(Waiting(), hero));
        With((hero, _) => Assert.Equal(sent, Describe(hero.Record.a_vITEMs[^1])));

        static string Describe(KQ_ItemBase piece) =>
            piece.a_eGrade
            + string.Concat(
                piece.a_dicItemOptions.Select(option => $" {option.Key} {option.Value.a_fOptionRating:F4}")
            );
    }

    [Fact]
    public void Equipped_locked_and_already_removed_items_cannot_be_removed() =>
        With(
            (hero, ledger) =>
            {
                var (worn, locked, spare) = (hero.Record.GetGearItem(KQ_EquipPart.weapon)!, Spare(), Spare());
                hero.Record.a_eGearSetID = KQ_GearSetType.set_1;
                locked.a_bLock = true;
                ledger.RemoveItem(hero, spare);
                Assert.All([worn, locked, spare], piece =>
                    Assert.Throws<Refusal>(() => ledger.RemoveItem(hero, piece))
                );

                KQ_GearItem Spare()
                {
                    var piece = Items.CreateItem(hero.Record.a_vITEMs[0].a_vItemData!, KQ_ItemGradeType.rare);
                    ledger.GrantItem(hero, piece);
                    return piece;
                }
            }
        );

    [Fact]
    public void A_mail_can_be_claimed_once_and_only_until_it_expires()
    {
        var (first, second, lasting) = (0L, 0L, 0L);
        var gift = new Mail("heading", fame, 5);
        With(
            (_, ledger) =>
                (first, second, lasting) = (
                    ledger.SendMail(gift),
                    ledger.SendMail(gift),
                    ledger.SendMail(gift with { Expires = DateTime.MaxValue })
                )
        );
        Service.Advance(Mail.UsualLife);
        With(
            (hero, ledger) =>
            {
                var mail = Mailbox.Find(Service, account, first)!;
                ledger.CollectMail(mail, hero);
                Assert.Throws<Refusal>(() => ledger.CollectMail(mail, hero));
                Assert.Equal(5, ledger.AmountOf(fame));
            }
        );

        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Null(InService(() => Mailbox.Find(Service, account, second)));
        Service.Advance(TimeSpan.FromHours(1));
        Assert.Equal(
            [lasting],
            InService(() => Service.Db.QueryColumn<long>($"SELECT guid FROM mail WHERE heading = 'heading'"))
        );
    }

    [Fact]
    public void A_saved_hero_loads_with_the_same_belongings_and_stats()
    {
        string saved = "";
        With(
            (hero, _) =>
            {
                Veterans.RaiseToLevel(hero, 70);
                var (record, weapon) = (hero.Record, hero.Record.GetGearItem(KQ_EquipPart.weapon)!);
                (weapon.a_iReinforce, weapon.a_iTranscendence, weapon.a_lEXP, weapon.a_bLock) = (7, 2, 33, true);
                weapon.UpdateSTATs();
                record.EquipGEAR(weapon, record.a_eGearSetID = KQ_GearSetType.set_2);
                record.EquipSkill(null, (KQ_SkillSLOT)KQ_SkillGroup.Stun);
                record.GetStageDB(10100)!.a_iFailed = 4;
                record.a_vAncientForce!.a_lResources[2] = 9;
                hero.Save();
                saved = Describe(hero);
            }
        );

        With((hero, _) => Assert.Equal(saved, Describe(hero)));

        static string Describe(Hero hero) =>
            string.Join(
                '\n',
                [
                    hero.Record.ToJSON(),
                    .. hero.Record.a_vITEMs.Select(piece => hero.ItemRowOf(piece).Node),
                    .. hero.Record.a_dicSKILLs.Values.Select(skill =>
                        (skill.ToJSON(), hero.Record.IsEquippedSkills(skill))
                    ),
                    .. hero
                        .Record.a_dicSTAGEs.Values.OrderBy(stage => stage.a_vStageData!.a_iID)
                        .Select(stage => stage.ToJSON()),
                    .. hero.Record.a_vAncientForce!.a_lResources.Cast<object>(),
                    .. Enumerable
                        .Range(0, (int)KQ_StatType.Count)
                        .Select(stat => (object)hero.Record.GetSTAT((KQ_StatType)stat)),
                ]
            );
    }

    private void With(Action<Hero, Ledger> work) =>
        Service.RunInTransaction(() =>
        {
            work(Hero.FindById(Service, serial)!, new Ledger(Service, account, "test"));
            Books.AssertBalanced(Service.Db, account);
        });
}
