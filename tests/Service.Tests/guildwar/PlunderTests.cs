using System.Text.Json;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Service.Tests.RoomSteps;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Every evening from 18:00 to 22:00, guilds attack each other's cores. Players first ask for a place in the fight for
/// one of the cores, then start the fight, which costs attackers a key, and then enter its room. Ada attacks the core
/// of the guild "Blue", and Bo defends it. This file is about entering the room and the fight there, and
/// PlunderTests.Evening.cs about points and rewards.
/// </summary>
public partial class PlunderTests : RunningService
{
    /// <summary>Spawn of the core in every plunder stage.</summary>
    private const int Core = 101;
    private const int CoreHealth = 1000;
    private const int HeroHealth = 1000;

    // Full hours of the day.
    private const int PlunderBegins = 18;
    private const int PlunderEnds = 22;

    // "Blue" is created after "Red", and each guild gets a side of its own. The room of a side has a fixed number.
    private const int SideOfBlue = int.MaxValue - 1;
    private const int RoomOfBlue = 2;

    private readonly Warrior ada;
    private readonly Warrior bo;

    public PlunderTests()
        : base(new ServiceSetup { Timetable = true })
    {
        // The tests choose the health of the core.
        Service.FaultInjection.TrustsReportedHealth = true;
        ada = Enlist("Ada", guild: "Red");
        bo = Enlist("Bo", guild: "Blue");
    }

    private enum StartResult
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughKeys = -102,
    }

    private int StageOfToday => InService(() => PlunderDays.StageOfToday(Service));

    [Fact]
    public void A_place_is_granted_only_while_the_plunder_is_on()
    {
        Assert.False(AskForPlace(ada, SideOfBlue));

        AdvanceClockTo(PlunderBegins);
        Assert.True(AskForPlace(ada, SideOfBlue));

        AdvanceClockTo(PlunderEnds);
        Assert.False(AskForPlace(ada, SideOfBlue));
    }

    [Fact]
    public void A_place_is_granted_only_in_the_stage_of_the_day()
    {
        int otherStage = StageOfToday + 1;
        AdvanceClockTo(PlunderBegins);

        Assert.False(AskForPlace(ada, SideOfBlue, otherStage));
        Assert.True(AskForPlace(ada, SideOfBlue, StageOfToday));
    }

    [Fact]
    public void No_place_is_granted_for_a_side_that_does_not_exist()
    {
        // Sides are numbered downwards. There are only two guilds, and "Blue" has the second side.
        const int ThirdSide = SideOfBlue - 1;
        AdvanceClockTo(PlunderBegins);

        Assert.False(AskForPlace(ada, ThirdSide));

        // The ID of a guild is not the number of its side.
        Assert.False(AskForPlace(ada, side: GuildOf(bo).Id));
    }

    [Fact]
    public void A_player_needs_a_place_to_start_a_fight_and_has_to_start_it_to_enter_the_room()
    {
        AdvanceClockTo(PlunderBegins);
        Assert.Equal(StartResult.Refused, Start(ada, isAttack: true));

        AskForPlace(ada, SideOfBlue);
        Assert.Equal(RoomLogin.NotStarted, EnterRoom(ada).LoginResult());

        Assert.Equal(StartResult.Success, Start(ada, isAttack: true));
        Assert.Equal(RoomLogin.Accepted, EnterRoom(ada).LoginResult());
    }

    [Fact]
    public void An_attacker_can_use_a_place_in_a_fight_only_once_and_not_as_a_defender()
    {
        AdvanceClockTo(PlunderBegins);

        // Ada is an attacker, because "Blue" is not her own guild.
        AskForPlace(ada, SideOfBlue);

        Assert.Equal(StartResult.Refused, Start(ada, isAttack: false));
        Assert.Equal(StartResult.Success, Start(ada, isAttack: true));
        Assert.Equal(StartResult.Refused, Start(ada, isAttack: true));
    }

    [Fact]
    public void Attackers_and_defenders_meet_in_the_same_room_as_two_teams()
    {
        AdvanceClockTo(PlunderBegins);

        var attacker = Join(ada).LoginReply;
        var defender = Join(bo).LoginReply;

        Assert.Equal(RoomOfBlue, attacker.nGroupID);
        Assert.Equal(RoomOfBlue, defender.nGroupID);
        Assert.NotEqual(attacker.btTeam, defender.btTeam);
    }

    [Fact]
    public void An_attack_costs_a_key_and_the_defence_is_free()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 1);
        SetAmount(bo.Player, Plunder_key, 1);

        Join(ada);
        Join(bo);
        Assert.Equal(0, KeysOf(ada));
        Assert.Equal(1, KeysOf(bo));

        // She has no key left for another attack.
        AskForPlace(ada, SideOfBlue);
        Assert.Equal(StartResult.NotEnoughKeys, Start(ada, isAttack: true));
    }

    /// <summary>If the game receives no reply to the start of an attack, it repeats the request.</summary>
    [Fact]
    public void A_repeated_start_of_an_attack_costs_no_second_key_before_the_player_enters_the_room()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 3);

        StartAttack();
        StartAttack();
        Assert.Equal(2, KeysOf(ada));

        // After she has entered the room, the next start is a second attack.
        EnterRoom(ada);
        StartAttack();
        Assert.Equal(1, KeysOf(ada));

        void StartAttack()
        {
            AskForPlace(ada, SideOfBlue);
            Start(ada, isAttack: true);
        }
    }

    /// <summary>
    /// The service saves each running fight as JSON. If players install a new version of the game during a fight, it
    /// can read the fight only if these names are still the same.
    /// </summary>
    [Fact]
    public void A_saved_plunder_keeps_the_property_names_of_earlier_versions()
    {
        AdvanceClockTo(PlunderBegins);
        Join(ada);

        string savedFight = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;

        using var json = JsonDocument.Parse(savedFight);
        Assert.Equal(
            ["Guild", "Side", "Attacks", "Day", "Halcon", "Count", "Team"],
            json.RootElement.EnumerateObject().Select(property => property.Name)
        );
    }

    [Fact]
    public void An_attacker_whose_game_has_crashed_can_return_with_the_same_key()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 3);

        Disconnect(Join(ada));

        // Ada attacks again, but only one of her three keys is gone.
        Assert.Equal(RoomLogin.Accepted, Join(ada).LoginResult());
        Assert.Equal(2, KeysOf(ada));
    }

    /// <summary>If the attacker is the only player, the service ends with their game and restarts with it.</summary>
    [Fact]
    public void An_attacker_whose_game_has_crashed_can_return_even_after_a_restart_of_the_service()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 3);

        Disconnect(Join(ada));
        Service.Restart();

        // Ada attacks again, but only one of her three keys is gone.
        Assert.Equal(RoomLogin.Accepted, Join(Reconnect(ada)).LoginResult());
        Assert.Equal(2, KeysOf(ada));
    }

    [Fact]
    public void An_attacker_who_returns_after_two_minutes_needs_another_key()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 3);

        Disconnect(Join(ada));
        Service.AdvanceClock(TimeSpan.FromMinutes(2));

        // This counts as a second attack, so one of her three keys is left.
        Join(ada);
        Assert.Equal(1, KeysOf(ada));
    }

    [Fact]
    public void An_attacker_whose_hero_was_killed_needs_another_key_even_after_a_crash()
    {
        AdvanceClockTo(PlunderBegins);
        SetAmount(ada.Player, Plunder_key, 3);
        var attacker = Join(ada);
        var defender = Join(bo);
        defender.TryReport(HitOnHero(bo.Account, ada.Account, HeroHealth));

        Disconnect(attacker);

        // The first attack ended with the death of the hero. The second one leaves one of three keys.
        Join(ada);
        Assert.Equal(1, KeysOf(ada));
    }

    [Fact]
    public void A_killed_attacker_cannot_be_revived()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        var defender = Join(bo);

        // Bo kills Ada with one hit.
        defender.TryReport(HitOnHero(bo.Account, ada.Account, HeroHealth));

        Assert.False(attacker.TryReport(ActionOnHero(KQ_DefendAction.Revival, ada.Account, HeroHealth)));
    }

    [Fact]
    public void A_killed_attacker_has_to_start_another_attack_to_enter_the_room_again()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        var defender = Join(bo);

        // Bo kills Ada with one hit.
        defender.TryReport(HitOnHero(bo.Account, ada.Account, HeroHealth));
        attacker.Leave();

        Assert.Equal(RoomLogin.NotStarted, EnterRoom(ada).LoginResult());
    }

    [Fact]
    public void The_eleventh_attacker_of_a_core_is_refused_but_a_defender_is_not()
    {
        AdvanceClockTo(PlunderBegins);
        for (int number = 1; number <= 5; number++)
            Join(Enlist($"Attacker{number}", guild: "Red"));

        // These have a place, but have not entered the room yet.
        for (int number = 6; number <= 10; number++)
            AskForPlace(Enlist($"Attacker{number}", guild: "Red"), SideOfBlue);

        // Ada would be the eleventh attacker. Bo is a defender.
        Assert.False(AskForPlace(ada, SideOfBlue));
        Assert.True(AskForPlace(bo, SideOfBlue));
    }

    /// <summary>Ten players can attack a core at the same time.</summary>
    [Fact]
    public void Attackers_who_do_not_enter_the_room_within_two_minutes_lose_their_place()
    {
        AdvanceClockTo(PlunderBegins);
        for (int number = 1; number <= 10; number++)
            AskForPlace(Enlist($"Attacker{number}", guild: "Red"), SideOfBlue);
        Assert.False(AskForPlace(ada, SideOfBlue));

        Service.AdvanceClock(TimeSpan.FromMinutes(2));
        Assert.True(AskForPlace(ada, SideOfBlue));
    }

    /// <summary>Monsters attack the cores, too: the service asks the game of a defender to spawn them.</summary>
    [Fact]
    public void Monsters_attack_the_core_only_while_no_player_does()
    {
        // The monsters that attack the core are the third group of the stage.
        const int AttackingMonsters = 3;
        AdvanceClockTo(PlunderBegins);
        var defender = Join(bo);
        var attacker = Join(ada);
        SpawnCore(defender);

        // Monsters could come every 45 seconds, but not while Ada is there.
        Service.AdvanceClock(TimeSpan.FromSeconds(50));
        Assert.DoesNotContain(CS_PROTOCOL.CS_MONSPAWN_ACK, defender.ReadWaitingMessages());

        // Skip the message that Ada has left.
        attacker.Leave();
        defender.ReadWaitingMessages();

        Service.AdvanceClock(TimeSpan.FromSeconds(45));
        Assert.Equal(AttackingMonsters, defender.Receive<CS_MONSPAWN_ACK>().iSpawnID);
    }

    /// <summary>Logs in a player, makes them a member of a guild, and opens the guild's chat.</summary>
    private Warrior Enlist(string name, string guild)
    {
        var player = LogInWithHero(name, level: 30);
        int id = InService(() => Guilds.JoinOrCreate(Service, player.Account, guild).Id);
        return new Warrior(player, guild, EnterGuildChat(player, id));
    }

    private static BareSession EnterGuildChat(BarePlayer player, int guild) =>
        player.EnterRoom(login =>
        {
            login.eType = GROUP_TYPE.CHAT_GUILD;
            login.nGroupID = guild;
        });

    /// <summary>Opens the guild's chat again after a restart of the service.</summary>
    private Warrior Reconnect(Warrior warrior) =>
        warrior with
        {
            Chat = EnterGuildChat(warrior.Player, GuildOf(warrior).Id),
        };

    private Guild GuildOf(Warrior warrior) => InService(() => Guild.FindByMember(Service, warrior.Account)!);

    private long KeysOf(Warrior warrior) => AmountOf(warrior.Account, Plunder_key);

    /// <summary>Asks for a place in the room of a side. Returns whether there is one.</summary>
    private bool AskForPlace(Warrior warrior, int side, int? stage = null)
    {
        warrior.Chat.ReadWaitingMessages();
        new CS_PLUNDER_REQ { iMapID = stage ?? StageOfToday, iGuildNo = side }.Send(warrior.Chat);
        return warrior.Chat.Receive<CS_PLUNDER_ACK>().btResult == 0;
    }

    /// <summary>Starts the fight for which the player has got a place. An attack costs a key.</summary>
    private StartResult Start(Warrior warrior, bool isAttack)
    {
        const int WithOdin = 0;
        return (StartResult)Change(
            warrior,
            kq_guild_plunder_start,
            warrior.Player.Name,
            warrior.Account,
            warrior.Player.Hero,
            StageOfToday,
            WithOdin,
            isAttack ? 1 : 0
        );
    }

    private BareSession EnterRoom(Warrior warrior)
    {
        // Every stage loads the hero's buffs when it opens. That tells the service that the start has succeeded.
        warrior.Player.Call(kq_load_buffs, "01", warrior.Account, warrior.Player.Hero);
        return warrior.Player.EnterRoom(login =>
        {
            login.nMapID = StageOfToday;
            login.nGroupID = RoomOfBlue;
        });
    }

    /// <summary>Joins the fight for the core of "Blue". Its own members defend it, and all others attack.</summary>
    private BareSession Join(Warrior warrior)
    {
        AskForPlace(warrior, SideOfBlue);
        Assert.Equal(StartResult.Success, Start(warrior, isAttack: warrior.Guild != "Blue"));
        var room = EnterRoom(warrior);
        room.ReportStageLoaded();
        room.TryReport(ActionOnHero(KQ_DefendAction.SetHP, warrior.Account, HeroHealth));
        return room;
    }

    private static int Change(Warrior warrior, KQ_API call, params object[] values) =>
        BarePlayer.ResultOf(warrior.Player.CallInUpdate(call, ["01", .. values]));

    private sealed record Warrior(BarePlayer Player, string Guild, BareSession Chat)
    {
        public long Account => Player.Account;
    }
}
