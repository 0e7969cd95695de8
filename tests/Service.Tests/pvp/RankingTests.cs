using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class RankingTests : RunningService
{
    private const int AllClasses = 0;
    private const int Burster = 1;
    private const int Saber = 2;

    // Orders of the hall of honour.
    private const int ByTotalTime = 0;
    private const int ByLongestReign = 1;

    [Fact]
    public void Heroes_are_ranked_by_experience()
    {
        var ada = LogInWithHero("Ada", level: 5);
        CreateHero("Stronger", level: 12, Burster);
        CreateHero("Strongest", level: 20, Saber);

        // Of two equals, the hero who was created first is better.
        CreateHero("AsStrongAsAda", level: 5, Burster);

        var ranking = LoadHeroes(ada, AllClasses);

        Assert.Equal(["Strongest", "Stronger", "Ada", "AsStrongAsAda"], Names(ranking));
        Assert.Equal(3, OwnRank(ranking));
    }

    [Fact]
    public void Each_class_has_a_ranking_of_its_own()
    {
        // Ada's hero is a burster.
        var ada = LogInWithHero("Ada", level: 5);
        CreateHero("BetterBurster", level: 12, Burster);
        CreateHero("BetterSaber", level: 20, Saber);

        var bursters = LoadHeroes(ada, Burster);
        Assert.Equal(["BetterBurster", "Ada"], Names(bursters));
        Assert.Equal(2, OwnRank(bursters));

        var sabers = LoadHeroes(ada, Saber);
        Assert.Equal(["BetterSaber"], Names(sabers));
        const int NoRank = 0;
        Assert.Equal(NoRank, OwnRank(sabers));
    }

    [Fact]
    public void Heroes_of_other_worlds_are_not_in_the_ranking()
    {
        var ada = LogInWithHero("Ada", level: 5);
        CreateHero("OtherWorld", level: 30, Burster);
        InService(() => Service.Db.Execute($"UPDATE account SET world = 2 WHERE nickname = 'OtherWorld'"));

        var ranking = LoadHeroes(ada, AllClasses);

        Assert.Equal(["Ada"], Names(ranking));
        Assert.Equal(1, OwnRank(ranking));
    }

    [Fact]
    public void A_ranking_has_pages_of_twenty_heroes()
    {
        var ada = LogInWithHero("Ada", level: 5);
        for (int number = 1; number <= 21; number++)
            CreateHero($"Better{number}", level: 10, Burster);

        // Ada is the last of 22 heroes.
        Assert.Equal(20, Names(LoadHeroes(ada, AllClasses, page: 0)).Count);
        Assert.Equal(["Better21", "Ada"], Names(LoadHeroes(ada, AllClasses, page: 1)));

        // There are no more pages.
        Assert.Empty(Names(LoadHeroes(ada, AllClasses, page: int.MaxValue)));
    }

    [Fact]
    public void A_ranking_tells_the_game_to_load_it_again_at_the_next_full_hour()
    {
        var ada = LogInWithHero("Ada", level: 5);
        AdvanceClockTo(11, minute: 10);

        var ranking = LoadHeroes(ada, AllClasses);

        int secondsUntilNextLoad = KQ_JSONCtrl.GetINT(ranking["table2"]![0], "iSecond");
        Assert.Equal(TimeSpan.FromMinutes(50), TimeSpan.FromSeconds(secondsUntilNextLoad));
    }

    /// <summary>The core level says how good an item is. Players can raise it by reinforcing the item.</summary>
    [Fact]
    public void Equipped_weapons_are_ranked_by_core_level()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // Both have the same weapon, but only Bo has reinforced it.
        CopyWeapon(from: ada, to: bo);
        SetReinforcement(ada, 0);
        SetReinforcement(bo, 5);

        var ranking = LoadWeapons(ada);

        Assert.Equal(["Bo", "Ada"], Names(ranking));
        Assert.Equal(2, OwnRank(ranking));
    }

    [Fact]
    public void The_ranking_of_weapons_shows_how_often_they_were_reinforced()
    {
        var ada = LogInWithHero("Ada", level: 20);
        SetReinforcement(ada, 5);

        var firstWeapon = LoadWeapons(ada)["table1"]![0];

        // Despite its name, this column contains the reinforcement.
        int shownReinforcement = KQ_JSONCtrl.GetINT(firstWeapon, "btTranscend");
        Assert.Equal(5, shownReinforcement);
    }

    /// <summary>Heroes can prepare several gear sets, and use one of them at a time.</summary>
    [Fact]
    public void Only_weapons_of_the_current_gear_set_are_ranked()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        Assert.Equal(2, Names(LoadWeapons(ada)).Count);

        MoveWeaponToUnusedGearSet(bo);

        Assert.Equal(["Ada"], Names(LoadWeapons(ada)));
    }

    [Fact]
    public void The_ranking_of_gear_for_an_unknown_part_of_the_body_is_empty()
    {
        const int UnknownPart = 77;
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Empty(Names(LoadGear(ada, UnknownPart)));
    }

    [Fact]
    public void The_player_with_the_most_arena_points_becomes_champion_at_the_next_full_hour()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // Ada is the first player with points, so there is no champion before 11:00.
        AddArenaPoints(ada, 10);
        Assert.Equal("", LoadChampion(ada));
        AdvanceClockTo(11);
        Assert.Equal("Ada", LoadChampion(ada));

        // Bo overtakes Ada, but she remains champion until 12:00.
        AddArenaPoints(bo, 20);
        Assert.Equal("Ada", LoadChampion(ada));
        AdvanceClockTo(12);
        Assert.Equal("Bo", LoadChampion(ada));
    }

    /// <summary>In the hall of honour, players see who has been the champion of the arena for how long.</summary>
    [Fact]
    public void The_hall_of_honour_ranks_champions_by_their_total_time_or_by_their_longest_reign()
    {
        // Ada is champion for two hours, then Bo for three, and then Ada for two again.
        var ada = LetAdaAndBoReign();

        Assert.Equal(["Ada", "Bo"], Names(LoadHall(ada, ByTotalTime), "NickName"));
        Assert.Equal(["Bo", "Ada"], Names(LoadHall(ada, ByLongestReign), "NickName"));
    }

    [Fact]
    public void The_hall_of_honour_shows_the_times_and_ranks_of_the_player()
    {
        var ada = LetAdaAndBoReign();

        var own = LoadHall(ada, ByTotalTime)["table0"]![0];

        // She is the first by her total time.
        Assert.Equal(1, KQ_JSONCtrl.GetINT(own, "My RankS"));
        Assert.Equal(TimeSpan.FromHours(4), TimeSpan.FromSeconds(KQ_JSONCtrl.GetINT(own, "SumSec")));

        // She is the second by her longest reign.
        Assert.Equal(2, KQ_JSONCtrl.GetINT(own, "My RankC"));
        Assert.Equal(TimeSpan.FromHours(2), TimeSpan.FromSeconds(KQ_JSONCtrl.GetINT(own, "ConSec")));
    }

    /// <summary>The statue of the arena's champion can bless a hero, who then does 10 % more damage.</summary>
    [Fact]
    public void The_champions_blessing_needs_a_champion()
    {
        var ada = LogInWithHero("Ada", level: 20);

        AskForBlessing(ada);
        Assert.Equal(0, DamageBonusOf(ada));

        // At 11:00, Ada becomes champion herself, because nobody else has points.
        AddArenaPoints(ada, 10);
        AdvanceClockTo(11);
        AskForBlessing(ada);
        Assert.Equal(10, DamageBonusOf(ada));
    }

    [Fact]
    public void The_champions_blessing_has_a_cooldown_of_four_hours()
    {
        var ada = LogInWithHero("Ada", level: 20);

        AddArenaPoints(ada, 10);
        AdvanceClockTo(11);
        AskForBlessing(ada);

        // The blessing has ended after an hour, but the cooldown lasts until 15:00.
        AdvanceClockTo(14, 50);
        AskForBlessing(ada);
        Assert.Equal(0, DamageBonusOf(ada));

        AdvanceClockTo(15, 10);
        AskForBlessing(ada);
        Assert.Equal(10, DamageBonusOf(ada));
    }

    private static List<string> Names(JsonNode ranking, string column = "strNickName") =>
        [.. ranking.Rows("table1").Select(row => KQ_JSONCtrl.Get(row, column, ""))];

    private static int OwnRank(JsonNode ranking) => KQ_JSONCtrl.GetINT(ranking["table0"]![0], "iRank");

    private static JsonNode LoadHeroes(BarePlayer player, int heroClass, int page = 0) =>
        player.Call(KQ_API.kq_ranking_character, "01", player.Hero, heroClass, page);

    private JsonNode LoadWeapons(BarePlayer player) => LoadGear(player, (int)KQ_EquipPart.weapon);

    private JsonNode LoadGear(BarePlayer player, int part) =>
        player.Call(KQ_API.kq_ranking_equipment, "1", player.Hero, WeaponOf(player), part, 0);

    private static string LoadChampion(BarePlayer player) =>
        KQ_JSONCtrl.Get(player.Call(KQ_API.kq_load_arena_champion, "01")["table0"]![0], "NickName", "");

    private void CreateHero(string name, int level, int heroClass) =>
        InService(() => Veterans.CreatePlayer(Service, name, level, device: name, slot: (byte)(heroClass - 1)));

    private long WeaponOf(BarePlayer player) =>
        InService(() => Hero.FindById(Service, player.Hero)!.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID);

    /// <summary>Replaces the weapon of a hero by a copy of another hero's weapon.</summary>
    private void CopyWeapon(BarePlayer from, BarePlayer to)
    {
        long original = WeaponOf(from);
        long replaced = WeaponOf(to);
        InService(() =>
            Service.Db.Execute(
                $"""
                UPDATE item SET (item_id, grade, level) =
                    (SELECT item_id, grade, level FROM item WHERE guid = {original})
                WHERE guid = {replaced}
                """
            )
        );
    }

    private void SetReinforcement(BarePlayer player, int step)
    {
        long weapon = WeaponOf(player);
        InService(() => Service.Db.Execute($"UPDATE item SET reinforcement = {step} WHERE guid = {weapon}"));
    }

    /// <summary>The hero keeps using the first gear set.</summary>
    private void MoveWeaponToUnusedGearSet(BarePlayer player)
    {
        long weapon = WeaponOf(player);
        InService(() => Service.Db.Execute($"UPDATE item SET worn0 = 0, worn1 = 1 WHERE guid = {weapon}"));
    }

    private static void AskForBlessing(BarePlayer player) =>
        player.Call(KQ_API.kq_save_buffs, "01", player.Account, player.Hero, (int)KQ_BuffID.GodOfFight);

    private float DamageBonusOf(BarePlayer player) =>
        InService(() => Buffs.GetBonusPercent(Hero.FindById(Service, player.Hero)!, KQ_BuffOptionType.damage_up));

    /// <summary>
    /// Lets Ada be champion from 11:00 to 13:00, Bo until 16:00, and Ada again until 18:00. Returns Ada.
    /// </summary>
    private BarePlayer LetAdaAndBoReign()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        AddArenaPoints(ada, 10);
        AdvanceClockTo(12, 30);
        AddArenaPoints(bo, 20);
        AdvanceClockTo(15, 30);
        AddArenaPoints(ada, 20);
        AdvanceClockTo(18);
        return ada;
    }

    private static JsonNode LoadHall(BarePlayer player, int order) =>
        player.Call(KQ_API.kq_load_hall_of_honor, "01", player.Account, player.Hero, order);

    private void AddArenaPoints(BarePlayer player, int points) =>
        InService(() => ArenaStandings.AddPoints(Hero.FindById(Service, player.Hero)!, points));
}
