using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Residents are simulated players with accounts and heroes of their own.</summary>
public class ResidentTests() : RunningService(new ServiceSetup { Residents = true })
{
    [Fact]
    public void A_third_of_the_residents_have_a_complete_costume_equipped() =>
        InService(() =>
        {
            var residents = Residents.GetHeroes(Service, world: 1);
            var residentsWithCostume = residents.FindAll(hero => hero.Record.a_vCOSTUMEITEMs.Count > 0);

            // Residents are simulated players. There are 60 of them.
            Assert.Equal(20, residentsWithCostume.Count);
            foreach (var hero in residentsWithCostume)
            {
                // A costume has three parts. They change the looks of the hero, and also give their stats and an
                // element.
                const int Parts = 3;
                Assert.Equal(Parts, hero.Record.a_vCOSTUMEs.Count(part => part != null));
                Assert.Equal(Parts, hero.Record.a_dicSelectCOSTUMEs[0].Count);
                Assert.NotNull(hero.Record.a_vEquipElementCOSTUMEs[0]);
            }
        });

    /// <summary>Residents are simulated players.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void The_residents_of_each_world_cover_all_classes_and_levels_and_are_created_only_once(int world)
    {
        // The second start must not create the residents again.
        Service.Restart();

        InService(() =>
        {
            var residents = Residents.GetHeroes(Service, world);
            // The table has a row for each resident of a world, with their level.
            var expectedLevels = Service.Tables.Rows<ResidentRow>().Select(row => row.Level);
            Assert.Equal(expectedLevels, residents.Select(hero => hero.Level));
            const int ClassCount = 3;
            Assert.Equal(ClassCount, residents.DistinctBy(hero => hero.ClassId).Count());
            Assert.All(residents, AssertReadyToFight);
        });
    }

    /// <summary>Residents are simulated players with accounts of their own.</summary>
    [Fact]
    public void Nobody_can_sign_in_or_enter_a_room_as_a_resident()
    {
        var resident = InService(() =>
        {
            long account = Residents.GetHeroes(Service, world: 1)[0].Account;
            return Account.FindById(Service.Db, account)!;
        });
        var visitor = new BarePlayer(Service.Address, "Visitor");

        // The accounts of residents have names like "1", and no device. If the login succeeded, the reply would contain
        // the account.
        var loginReply = visitor.Call(KQ_API.kq_login, "1", (int)Residents.LoginType, "android");
        Assert.Null(loginReply["table0"]);

        // Somebody without a device could otherwise take over the account.
        var playerWithoutDevice = new BarePlayer(Service.Address, "");
        Assert.Null(playerWithoutDevice.Call(KQ_API.kq_chg_device, 1, "", resident.Serial)["table0"]);

        // The game offers a list of players who can sign in. It contains no residents.
        using var players = new StreamReader(visitor.Get($"{Service.Address}{SignInCalls.Current}.html"));
        Assert.Empty(JsonNode.Parse(players.ReadToEnd())!.Rows("table1"));

        // A signed-in player tries to enter a room with the account and the name of the resident.
        var session = visitor
            .LogIn()
            .Enter(login =>
            {
                login.lUserID = resident.Serial;
                login.strName = resident.Nickname!;
            });
        Assert.Equal(RoomLogin.Refused, session.LoginResult());
    }

    /// <summary>Residents are simulated players, who seem to play from time to time.</summary>
    [Fact]
    public void Residents_seem_to_have_played_in_the_last_two_days_unless_they_are_meant_to_be_away()
    {
        // Owners of guilds are already meant to be away for a fixed time. Here, only the last resident is.
        InService(() => Service.Db.Execute($"UPDATE resident SET hours_away = NULL"));
        long awayForNineDays = InService(() =>
        {
            long account = Residents.GetHeroes(Service, world: 1)[^1].Account;
            Residents.SetTimeAway(Service, account, TimeSpan.FromDays(9));
            return account;
        });

        Service.Advance(TimeSpan.FromDays(40));

        var timesAway = InService(() =>
            Service
                .Db.Query($"SELECT serial, last_login FROM account", row =>
                    (Account: row.Long("serial"), TimeAway: Service.Now - row.Date("last_login"))
                )
                .ToDictionary(row => row.Account, row => row.TimeAway)
        );
        Assert.Equal(9, timesAway[awayForNineDays].Days);
        timesAway.Remove(awayForNineDays);
        Assert.All(timesAway.Values, time => Assert.InRange(time.TotalHours, 1, 48));
    }

    /// <summary>
    /// The command gives the hero of a player the named level, and everything that a real player would have by then.
    /// </summary>
    [Fact]
    public void The_raise_command_creates_a_veteran_and_never_takes_anything_away()
    {
        long hero = LogInWithHero("Ada", level: 1).Hero;

        Assert.Contains("level 60", SendCommand("raise ada 60"));

        // The hero keeps the higher level.
        Assert.Contains("level 60", SendCommand("raise Ada 10"));
        // There is no player with this name.
        Assert.Contains("Nobody", SendCommand("raise Eve 10"));
        InService(() => AssertReadyToFight(Hero.FindById(Service, hero)!));

        string SendCommand(string command) => ServiceCommands.Send(Service.DataFolder, Service.WebPort, command);
    }

    [Fact]
    public void The_raise_command_adds_two_items_to_try_the_smithy_but_only_once()
    {
        long hero = LogInWithHero("Ada", level: 1).Hero;

        // The command raises the hero to level 60. The second time, it must not add the items again.
        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "raise Ada 60");
        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "raise Ada 60");

        InService(() =>
        {
            var bag = Hero.FindById(Service, hero)!.Record.a_vITEMs;

            // The smithy can transcend one of the items, and uses up the other one for that.
            var target = Assert.Single(bag, Smithing.CanTranscend);
            Assert.Contains(bag, item => item != target && Smithing.CanTranscend(target, item));
        });
    }

    /// <summary>Checks that a hero has what a real player of this level would have.</summary>
    private static void AssertReadyToFight(Hero hero)
    {
        var record = hero.Record;
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            Assert.InRange(record.GetGearItem(part)!.GetCoreLevel(), hero.Level * 0.75, hero.Level + 5);

        // One skill of each group is equipped.
        var activeSkills = record.a_dicSKILLs.Values.Where(skill =>
            skill.a_IsLearning && skill.GetSkillGROUP() <= KQ_SkillGroup.Linked_Stun
        );
        foreach (var group in activeSkills.GroupBy(skill => skill.GetSkillGROUP()))
            Assert.Single(group, record.IsEquippedSkills);
        if (hero.Level >= 30)
            Assert.NotNull(record.GetLinkedSkill(0));

        int levelOfLastStage = record.GetFinalClearStageDB()!.a_vStageData!.a_iCoreLevel;
        Assert.InRange(levelOfLastStage, Math.Min(hero.Level - 3, 20), hero.Level);
        Assert.True(new Ledger(hero.Service, hero.Account, "").AmountOf(KQ_ResourceType.gold) > 0);
    }
}
