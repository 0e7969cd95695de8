using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class ResidentTests() : RunningService(new ServiceSetup { Residents = true })
{
    [Fact]
    public void A_third_of_the_residents_have_a_complete_costume_equipped() =>
        Service.RunInTransaction(() =>
        {
            var dressed = Residents
                .GetHeroes(Service, 1)
                .ConvertAll(hero => hero.Record)
                .FindAll(record => record.a_vCOSTUMEITEMs.Count > 0);
            Assert.Equal(20, dressed.Count);
            Assert.All(dressed, record =>
                Assert.Equal(
                    (3, 3, true),
                    (
                        record.a_vCOSTUMEs.Count(worn => worn != null),
                        record.a_dicSelectCOSTUMEs[0].Count,
                        record.a_vEquipElementCOSTUMEs[0] != null
                    )
                )
            );
        });

    [Fact]
    public void Residents_cover_all_classes_and_levels_can_fight_and_are_created_only_once() =>
        Assert.All([1, 2], world =>
        {
            Service.Restart();
            Service.RunInTransaction(() =>
            {
                var heroes = Residents.GetHeroes(Service, world);
                Assert.Equal(
                    Service.Tables.Rows<ResidentRow>().Select(row => row.Level),
                    heroes.Select(hero => hero.Level)
                );
                Assert.Equal(3, heroes.DistinctBy(hero => hero.ClassId).Count());
                Assert.All(heroes, AssertFit);
            });
        });

    [Fact]
    public void Nobody_can_sign_in_or_enter_a_room_as_a_resident()
    {
        var resident = InService(() => Account.FindById(Service.Db, Residents.GetHeroes(Service, 1)[0].Account)!);
        var (visitor, nameless) = (new BarePlayer(Service.Address, "Visitor"), new BarePlayer(Service.Address, ""));

        Assert.Null(visitor.Call(KQ_API.kq_login, "1", (int)Residents.LoginType, "android")["table0"]);
        Assert.Null(nameless.Call(KQ_API.kq_chg_device, 1, "", resident.Serial)["table0"]);
        using var players = new StreamReader(visitor.Get($"{Service.Address}{SignInCalls.Current}.html"));
        Assert.Empty(JsonNode.Parse(players.ReadToEnd())!.Rows("table1"));
        var session = visitor
            .LogIn()
            .Enter(login => (login.lUserID, login.strName) = (resident.Serial, resident.Nickname!));
        Assert.Equal(1, session.Login.nResult);
    }

    [Fact]
    public void The_last_login_dates_of_residents_follow_the_clock()
    {
        // Clears the fixed time away that guild owners already have.
        Service.RunInTransaction(() => Service.Db.Execute($"UPDATE resident SET hours_away = NULL"));
        long absent = InService(() => Residents.GetHeroes(Service, 1)[^1].Account);
        Service.RunInTransaction(() => Residents.SetTimeAway(Service, absent, TimeSpan.FromDays(9)));
        Service.Advance(TimeSpan.FromDays(40));

        var away = InService(() =>
            Service
                .Db.Query($"SELECT serial, last_login FROM account", row =>
                    (row.Long("serial"), Service.Now - row.Date("last_login"))
                )
                .ToDictionary()
        );
        Assert.True(away.Remove(absent, out var longest) && longest.Days == 9);
        Assert.All(away.Values, span => Assert.InRange(span.TotalHours, 1, 48));
    }

    [Fact]
    public void The_raise_command_creates_a_veteran_and_never_takes_anything_away()
    {
        var _ = LogInWithHero("Ada", level: 1);
        long serial = _.Hero;
        string Tell(string order) => ServiceCommands.Send(Service.DataFolder, Service.WebPort, order);

        Assert.Contains("level 60", Tell("raise ada 60"));
        Assert.Contains("level 60", Tell("raise Ada 10"));
        Assert.Contains("Nobody", Tell("raise Eve 10"));
        Service.RunInTransaction(() => AssertFit(Hero.FindById(Service, serial)!));

        // The command adds only one smithing kit, however often it is used.
        var bag = InService(() => Hero.FindById(Service, serial)!.Record.a_vITEMs);
        var ripe = InService(() => Assert.Single(bag, Smithing.CanTranscend));
        Assert.True(InService(() => bag.Exists(item => item != ripe && Smithing.CanTranscend(ripe, item))));
    }

    private static void AssertFit(Hero hero)
    {
        var record = hero.Record;
        Assert.All(Enumerable.Range(0, (int)KQ_EquipPart.count), part =>
            Assert.InRange(record.GetGearItem((KQ_EquipPart)part)!.GetCoreLevel(), hero.Level * 0.75, hero.Level + 5)
        );
        Assert.All(
            record
                .a_dicSKILLs.Values.Where(skill =>
                    skill.a_IsLearning && skill.GetSkillGROUP() <= KQ_SkillGroup.Linked_Stun
                )
                .GroupBy(skill => skill.GetSkillGROUP()),
            group => Assert.Single(group, record.IsEquippedSkills)
        );
        Assert.True(hero.Level < 30 || record.GetLinkedSkill(0) != null);
        Assert.InRange(
            record.GetFinalClearStageDB()!.a_vStageData!.a_iCoreLevel,
            Math.Min(hero.Level - 3, 20),
            hero.Level
        );
        Assert.True(new Ledger(hero.Service, hero.Account, "").AmountOf(KQ_ResourceType.gold) > 0);
    }
}
