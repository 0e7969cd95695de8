using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Service.Tests.AncientSamples;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public sealed class AncientCallTests : RunningService
{
    private const int OtherSet = 21102;
    private const int SetOfAnotherClass = 21201;

    private readonly Caller caller;

    public AncientCallTests() => caller = new Caller(Service, "Ada");

    [Fact]
    public void Invalid_ancient_force_requests_are_refused_and_change_nothing()
    {
        Assert.Equal(
            ResultCode.Success,
            ResultOf(caller.Send(kq_save_item_ancient, Registering(caller, Set, 0, 0, Piece(2))))
        );
        long good = Piece(0),
            worn = Piece(0);
        caller.Arrange(
            (hero, ledger) =>
            {
                hero.Record.EquipGEAR(hero.GetItem(worn), KQ_CharacterDB.GearSets[2]);
                ledger.Pay(ancient_bless, 3000);
                ledger.Charge(gold, ledger.AmountOf(gold) - 1999);
                foreach (int set in AncientSets.GetSetIDs(hero.Record, KQ_InfluenceType.Deva))
                    AncientForce.Liberate(hero.Record, set);
            }
        );
        (KQ_API Call, object Values, int Code)[] cases =
        [
            (kq_save_item_ancient, Registering(caller, Set), -1),
            (kq_save_item_ancient, Registering(caller, Set, good, good), -1),
            (kq_save_item_ancient, Registering(caller, Set, good, 0, Piece(2)), -50),
            (kq_save_item_ancient, Registering(caller, OtherSet, good), -1),
            (kq_save_item_ancient, Registering(caller, Set, worn), -1),
            (kq_save_item_ancient, Registering(caller, Set, good, Piece(1, item => item.a_iUpgrade = 19)), -1),
            (kq_save_item_ancient, Registering(caller, Set, Piece(0, item => item.a_bLock = true)), -1),
            (
                kq_save_item_ancient,
                Registering(caller, Set, Piece(0, item => item.a_eGrade = KQ_ItemGradeType.mythology)),
                -1
            ),
            (kq_save_resource_ancient, Feeding(Set, 0), -1),
            (kq_save_resource_ancient, Feeding(Set, 5, -4), -1),
            (kq_save_resource_ancient, Feeding(Set, long.MaxValue), -1),
            (kq_save_resource_ancient, Feeding(SetOfAnotherClass, 1), -1),
            (kq_save_resource_ancient, Feeding(23101, 1), -1),
            (kq_save_resource_ancient, Feeding(Set, 1, 1), -100),
            (kq_save_resource_ancient, Feeding(Set, 10), -90),
            (kq_save_liberate_ancient, new { SerialNo = caller.HeroSerial, iSetGroupID = Set }, -1),
            (kq_save_liberate_ancient, new { SerialNo = caller.HeroSerial, iSetGroupID = 23101 }, -1),
            (kq_save_passive_ancient, Opening(0), -1),
            (kq_save_passive_ancient, Opening(1), -1),
            (kq_save_passive_ancient, Opening(3), -80),
            (kq_save_passive_ancient, Opening(5), -1),
            (kq_save_passive_ancient, Opening(6), -1),
            (kq_save_char_ancient, new { lSerialNo = caller.HeroSerial, iSetGroupID = SetOfAnotherClass }, -1),
            (
                kq_save_char_ancient,
                new
                {
                    lSerialNo = caller.HeroSerial,
                    iSetGroupID = Set,
                    useTicket = 1,
                },
                -50
            ),
            (
                kq_skill_statup,
                new
                {
                    iSkillID = Set * 10,
                    iStatIndex = 0,
                    btCostType = 0,
                },
                -1
            ),
            (
                kq_skill_statup,
                new
                {
                    iSkillID = 231010,
                    iStatIndex = 0,
                    btCostType = 1,
                },
                -1
            ),
        ];

        string before = Holdings();
        Assert.All(cases, one => Assert.Equal(one.Code, ResultOf(caller.Send(one.Call, one.Values))));
        Assert.Equal(before, Holdings());
    }

    [Fact]
    public void Only_the_ancient_resources_still_needed_are_taken_and_paid_for()
    {
        long goldBefore = caller.Arrange(
            (_, ledger) =>
            {
                ledger.Pay(ancient_bless, 5000);
                ledger.Pay(gold, 1_000_000);
                return ledger.AmountOf(gold);
            }
        );
        caller.Send(kq_save_resource_ancient, Feeding(OtherSet, 2990));
        caller.Send(kq_save_resource_ancient, Feeding(OtherSet, 500));

        Assert.Equal(
            (3000, 2000, goldBefore - 3000 * 200),
            caller.Arrange(
                (hero, ledger) =>
                    (
                        hero.Record.GetAncientByGroupID(OtherSet)!.a_lResources[0],
                        ledger.AmountOf(ancient_bless),
                        ledger.AmountOf(gold)
                    )
            )
        );
    }

    [Fact]
    public void Each_hero_of_an_account_has_its_own_ancient_sets()
    {
        long second = caller.Arrange(
            (hero, ledger) =>
            {
                ledger.Pay(ancient_change_ticket, 1);
                return Veterans.CreateHero(Service, hero.Account, 10, 1).Serial;
            }
        );
        string before = SetsOf(caller.HeroSerial);

        Assert.Equal(
            0,
            ResultOf(
                caller.Send(
                    kq_save_char_ancient,
                    new
                    {
                        lSerialNo = second,
                        iSetGroupID = 24205,
                        useTicket = 1,
                    }
                )
            )
        );
        Assert.Equal(before, SetsOf(caller.HeroSerial));
        Assert.Equal(
            24205,
            Service.RunInTransaction(() => Hero.FindById(Service, second)!.Record.a_vAncientForce!.a_iSetGroupID)
        );

        string SetsOf(long serial) =>
            Service.RunInTransaction(() =>
                string.Concat(AncientForce.RowsOf(Hero.FindById(Service, serial)!).Select(row => row.Node))
            );
    }

    [Fact]
    public void Each_ancient_passive_raises_the_level_cap_of_the_skills_below_it()
    {
        caller.Send(kq_save_liberate_ancient, Liberate(caller));
        caller.Arrange((_, ledger) => ledger.Pay(gold, 500_000_000));
        Assert.Equal(10, RaiseToCap(Set * 10));

        caller.Send(kq_save_passive_ancient, OpenPassive(caller));
        Assert.Equal((12, 5, 20), (RaiseToCap(Set * 10), RaiseToCap(1000001), RaiseToCap(Set * 10)));

        caller.Arrange((hero, _) => hero.Record.a_eAncientPassive = AncientSets.AllCategoryPassives);
        Assert.Equal(ResultCode.Success, ResultOf(caller.Send(kq_save_passive_ancient, Opening(5))));
        Assert.Equal(ResultCode.Refused, ResultOf(caller.Send(kq_save_passive_ancient, Opening(5))));
        Assert.Equal((10, 30), (RaiseToCap(1000001), RaiseToCap(Set * 10)));
    }

    private int RaiseToCap(int iSkillID)
    {
        int code;
        do code = ResultOf(
            caller.Send(
                kq_skill_statup,
                new
                {
                    iSkillID,
                    iStatIndex = 0,
                    btCostType = 0,
                }
            )
        );
        while (code == 0);
        Assert.Equal(SkillErrorCode.HighestLevel, code);
        return caller.Arrange((hero, _) => hero.Record.a_dicSKILLs[iSkillID].GetSkillLevel(0));
    }

    private object Feeding(int iSetGroupID, long iResourceValue0, long iResourceValue1 = 0) =>
        new
        {
            lSerialNo = caller.HeroSerial,
            iSetGroupID,
            iResourceValue0,
            iResourceValue1,
            iResourceValue2 = 0,
        };

    private object Opening(int btCategory) =>
        new
        {
            lSerialNo = caller.HeroSerial,
            btAncientPassive = 31,
            btCategory,
        };

    private long Piece(int part, Action<KQ_GearItem>? change = null) =>
        caller.Arrange(
            (hero, ledger) =>
            {
                var piece = AncientKit.CreatePiece(AncientSets.GetPieces(Set)[part]);
                change?.Invoke(piece);
                Assert.True(ledger.GrantItem(hero, piece));
                return piece.a_lGUID;
            }
        );

    private string Holdings() =>
        caller.Arrange(
            (hero, ledger) =>
                string.Concat(
                    (
                        (List<ReplyRow>[])
                            [Items.RowsOf(hero), AncientForce.RowsOf(hero), ledger.AllResources, [hero.ToRow()]]
                    )
                        .SelectMany(rows => rows)
                        .Select(row => row.Node)
                )
        );
}

public sealed class AncientResidentTests() : RunningService(new ServiceSetup { Residents = true })
{
    [Fact]
    public void Only_residents_of_level_80_or_higher_have_unlocked_ancient_sets()
    {
        var residents = Service.RunInTransaction(() =>
            Residents
                .GetHeroes(Service, 1)
                .ConvertAll(hero =>
                    (hero.Level, Sets: hero.Record.a_dicAncientForce.Values.Count(force => force.a_bLiberate))
                )
        );

        Assert.Contains(residents, one => one.Level >= 80);
        Assert.All(residents, one => Assert.True(one.Level >= 80 ? one.Sets is >= 1 and <= 6 : one.Sets == 0));
    }
}
