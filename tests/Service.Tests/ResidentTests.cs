using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Residents are simulated players with accounts and heroes of their own.</summary>
public class ResidentTests() : RunningService(new ServiceSetup { Residents = true })
{
    /// <summary>
    /// Every minute, a resident joins a small guild that has a member online. While the date of the computer is wrong
    /// by a year, the service saves dates of next year.
    /// </summary>
    [Fact]
    public void A_small_guild_still_gets_new_members_after_the_date_was_a_year_ahead()
    {
        Service.Setup.Date = ServiceSetup.TestDate.AddYears(1);
        Service.Restart();
        var owner = LogInWithHero("Ada", level: 30);
        InService(() => Guilds.JoinOrCreate(Service, owner.Account, "Red"));
        Assert.Equal(2, SizeAfterMinuteOnline());

        // The date is right again.
        Service.Setup.Date = ServiceSetup.TestDate;
        Service.Restart();
        Assert.Equal(3, SizeAfterMinuteOnline());

        int SizeAfterMinuteOnline()
        {
            LogIn("Ada");
            Service.AdvanceClock(TimeSpan.FromMinutes(1));
            return InService(() => Guild.FindByMember(Service, owner.Account)!.Size);
        }
    }

    /// <summary>Each world has 60 residents.</summary>
    [Fact]
    public void A_third_of_the_residents_have_a_complete_costume_equipped()
    {
        InService(() =>
        {
            var residents = Residents.GetHeroes(Service, world: 1);
            var heroesWithCostume = residents.FindAll(hero => hero.Record.a_vCOSTUMEITEMs.Count > 0);

            Assert.Equal(20, heroesWithCostume.Count);
            Assert.All(heroesWithCostume, hero =>
            {
                int visibleParts = hero.Record.a_vCOSTUMEs.Count(part => part != null);
                int partsThatGiveStats = hero.Record.a_dicSelectCOSTUMEs[0].Count;
                var partThatGivesElement = hero.Record.a_vEquipElementCOSTUMEs[0];

                // A costume has three parts.
                Assert.Equal(3, visibleParts);
                Assert.Equal(3, partsThatGiveStats);
                Assert.NotNull(partThatGivesElement);
            });
        });
    }

    /// <summary>A table has the level of each resident.</summary>
    [Fact]
    public void Each_world_has_its_residents_only_once_with_all_classes_and_the_planned_levels()
    {
        // The second start must not create them again.
        Service.Restart();

        InService(() =>
        {
            var plannedLevels = Service.Tables.Rows<ResidentRow>().Select(row => row.Level).ToList();
            foreach (int world in new[] { 1, 2 })
            {
                var residents = Residents.GetHeroes(Service, world);
                Assert.Equal(plannedLevels, residents.Select(hero => hero.Level));

                const int ClassCount = 3;
                Assert.Equal(ClassCount, residents.DistinctBy(hero => hero.ClassId).Count());
                Assert.All(residents, AssertReadyToFight);
            }
        });
    }

    [Fact]
    public void Nobody_can_sign_in_or_enter_a_room_as_a_resident()
    {
        var resident = GetFirstResident();
        var visitor = new BarePlayer(Service.Address, "Visitor");

        // Sign in with the login name of this resident, "1". If that worked, the reply would have a table.
        var loginReply = visitor.Call(KQ_API.kq_login, "1", (int)Residents.LoginType, "android");
        Assert.Null(loginReply["table0"]);

        // Only a device of the owner may take over an account. Residents have no device, so an empty id could be
        // mistaken for theirs.
        Assert.Null(TakeOver(resident, deviceId: "")["table0"]);

        // The game also offers a list of players who can sign in. Nobody has played yet, so it must be empty.
        Assert.Empty(ListPlayers(visitor));

        // Sign in correctly, but enter a room with the account and the name of the resident.
        Assert.Equal(RoomLogin.Refused, EnterRoomAs(resident, visitor.LogIn()));
    }

    /// <summary>
    /// Residents never really log in. The service changes the time of their last login, so that they seem to play every
    /// day or two.
    /// </summary>
    [Fact]
    public void Residents_seem_to_have_played_in_the_last_two_days_unless_they_are_meant_to_be_away()
    {
        // Some residents are meant to be away from the beginning. In this test, only one is.
        InService(() => Service.Db.Execute($"UPDATE resident SET hours_away = NULL"));
        long away = GetFirstResident().Serial;
        InService(() => Residents.SetTimeAway(Service, away, TimeSpan.FromDays(9)));

        Service.AdvanceClock(TimeSpan.FromDays(40));

        Assert.Equal(9, TimeSinceLogin(away).Days);
        var others = InService(() =>
            Service.Db.QueryColumn<long>($"SELECT serial FROM account WHERE serial <> {away}")
        );
        Assert.All(others, account => Assert.InRange(TimeSinceLogin(account).TotalHours, 1, 48));
    }

    /// <summary>Checks that a hero has what a real player of this level would have.</summary>
    internal static void AssertReadyToFight(Hero hero)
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

    private Account GetFirstResident() =>
        InService(() =>
        {
            long account = Residents.GetHeroes(Service, world: 1)[0].Account;
            return Account.FindById(Service.Db, account)!;
        });

    /// <summary>Asks the service to make this the active device of an account.</summary>
    private JsonNode TakeOver(Account account, string deviceId)
    {
        var player = new BarePlayer(Service.Address, deviceId);
        return player.Call(KQ_API.kq_chg_device, 1, deviceId, account.Serial);
    }

    private static RoomLogin EnterRoomAs(Account account, BarePlayer player)
    {
        var session = player.EnterRoom(login =>
        {
            login.lUserID = account.Serial;
            login.strName = account.Nickname!;
        });
        return session.LoginResult();
    }

    private TimeSpan TimeSinceLogin(long account) =>
        InService(() =>
            Service.Now - Service.Db.QueryScalar<DateTime>($"SELECT last_login FROM account WHERE serial = {account}")
        );

    /// <summary>Returns the accounts that the game offers for a sign-in on this device.</summary>
    private IReadOnlyList<JsonNode> ListPlayers(BarePlayer player)
    {
        using var reply = new StreamReader(player.Get($"{Service.Address}{SignInCalls.Current}.html"));
        return JsonNode.Parse(reply.ReadToEnd())!.Rows("table1");
    }
}
