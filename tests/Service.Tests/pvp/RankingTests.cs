using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class RankingTests : RunningService
{
    private const int AllClasses = 0;
    private const int Burster = 1;
    private const int Saber = 2;

    [Fact]
    public void Heroes_are_ranked_by_experience_within_their_world_and_class()
    {
        var ada = LogInWithHero("Ada", level: 5);
        CreateHero("Strongest", level: 12, Burster);
        CreateHero("AsStrongAsAda", level: 5, Burster);
        CreateHero("OtherClass", level: 20, Saber);
        CreateHero("OtherWorld", level: 30, Burster);
        InService(() => Service.Db.Execute($"UPDATE account SET world = 2 WHERE nickname = 'OtherWorld'"));

        // Of two equals, the hero who was created first is better.
        var bursters = LoadHeroes(ada, Burster);
        Assert.Equal(["Strongest", "Ada", "AsStrongAsAda"], Names(bursters));
        Assert.Equal(2, OwnRank(bursters));

        var sabers = LoadHeroes(ada, Saber);
        Assert.Equal(["OtherClass"], Names(sabers));

        // Ada's hero is a burster, and has no rank among the sabers.
        Assert.Equal(0, OwnRank(sabers));

        var all = LoadHeroes(ada, AllClasses);
        Assert.Equal(["OtherClass", "Strongest", "Ada", "AsStrongAsAda"], Names(all));
        Assert.Equal(3, OwnRank(all));
    }

    [Fact]
    public void A_ranking_has_pages_of_twenty_heroes_and_is_loaded_again_at_the_next_full_hour()
    {
        var ada = LogInWithHero("Ada", level: 5);
        for (int number = 1; number <= 21; number++)
            CreateHero($"Better{number}", level: 10, Burster);

        // Ada is the last of 22 heroes.
        Assert.Equal(20, Names(LoadHeroes(ada, AllClasses, page: 0)).Count);
        Assert.Equal(["Better21", "Ada"], Names(LoadHeroes(ada, AllClasses, page: 1)));

        var pageAfterEnd = LoadHeroes(ada, AllClasses, page: int.MaxValue);
        Assert.Empty(Names(pageAfterEnd));

        // The game loads the ranking again after this time. It is 10:10 now.
        const int FiftyMinutes = 50 * 60;
        Assert.Equal(FiftyMinutes, KQ_JSONCtrl.GetINT(pageAfterEnd["table2"]![0], "iSecond"));
    }

    [Fact]
    public void Equipped_weapons_are_ranked_by_core_level()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // Both have the same weapon, but Bo has improved the core of his five times. The core level says how good an
        // item is.
        GiveSameWeaponWithReinforcement(ada, reinforcement: 0, copyFrom: ada);
        GiveSameWeaponWithReinforcement(bo, reinforcement: 5, copyFrom: ada);

        var ranking = LoadWeapons(ada);

        Assert.Equal(["Bo", "Ada"], Names(ranking));
        Assert.Equal(2, OwnRank(ranking));
        // The ranking also shows how often the best weapon was improved.
        Assert.Equal(5, KQ_JSONCtrl.GetINT(ranking["table1"]![0], "btTranscend"));
    }

    [Fact]
    public void A_weapon_is_ranked_only_while_it_belongs_to_the_current_gear_set()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        Assert.Equal(2, Names(LoadWeapons(ada)).Count);

        // Bo has equipped the weapon in his second gear set, but uses the first one.
        long weapon = WeaponOf(bo);
        InService(() => Service.Db.Execute($"UPDATE item SET worn0 = 0, worn1 = 1 WHERE guid = {weapon}"));

        Assert.Equal(["Ada"], Names(LoadWeapons(ada)));
    }

    [Fact]
    public void The_ranking_of_an_unknown_part_of_the_body_is_empty()
    {
        const int UnknownPart = 77;
        Assert.Empty(Names(LoadWeapons(LogInWithHero("Ada", level: 20), UnknownPart)));
    }

    [Fact]
    public void The_first_in_the_arena_becomes_champion_at_the_next_full_hour()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        AddArenaPoints(ada, 10);
        Assert.Equal("", LoadChampion(ada));
        AdvanceTo(11);
        Assert.Equal("Ada", LoadChampion(ada));

        // Bo overtakes Ada, but she remains champion until 12:00.
        AddArenaPoints(bo, 20);
        Assert.Equal("Ada", LoadChampion(ada));
        AdvanceTo(12);
        Assert.Equal("Bo", LoadChampion(ada));
    }

    [Fact]
    public void The_hall_of_honour_ranks_champions_by_their_total_time_and_by_their_longest_reign()
    {
        const int ByTotalTime = 0;
        const int ByLongestReign = 1;
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // Ada is champion from 11:00 to 13:00 and from 16:00 to 18:00, and Bo for the three hours in between.
        AddArenaPoints(ada, 10);
        AdvanceTo(12, 30);
        AddArenaPoints(bo, 20);
        AdvanceTo(15, 30);
        AddArenaPoints(ada, 20);
        AdvanceTo(18);

        var hall = LoadHall(ByTotalTime);
        Assert.Equal(["Ada", "Bo"], Names(hall, "NickName"));
        Assert.Equal(["Bo", "Ada"], Names(LoadHall(ByLongestReign), "NickName"));

        var own = hall["table0"]![0];

        // Ada is the first by her total of four hours, and the second by her longest reign of two hours.
        Assert.Equal(1, KQ_JSONCtrl.GetINT(own, "My RankS"));
        Assert.Equal(TimeSpan.FromHours(4), TimeSpan.FromSeconds(KQ_JSONCtrl.GetINT(own, "SumSec")));
        Assert.Equal(2, KQ_JSONCtrl.GetINT(own, "My RankC"));
        Assert.Equal(TimeSpan.FromHours(2), TimeSpan.FromSeconds(KQ_JSONCtrl.GetINT(own, "ConSec")));

        JsonNode LoadHall(int order) => ada.Call(KQ_API.kq_load_hall_of_honor, "01", ada.Account, ada.Hero, order);
    }

    [Fact]
    public void The_champions_blessing_needs_a_champion_and_has_a_cooldown_of_four_hours()
    {
        var ada = LogInWithHero("Ada", level: 20);

        // There is no champion yet.
        AskForBlessing();
        Assert.Equal(0, GetDamageBonus());

        AddArenaPoints(ada, 10);
        AdvanceTo(11);
        AskForBlessing();
        // Ada is the champion now, because nobody else has points. The blessing raises the damage by 10 %.
        Assert.Equal(10, GetDamageBonus());

        // The first blessing has ended, but the cooldown still lasts for ten minutes.
        AdvanceTo(14, 50);
        AskForBlessing();
        Assert.Equal(0, GetDamageBonus());

        // The cooldown is over.
        AdvanceTo(15, 10);
        AskForBlessing();
        Assert.Equal(10, GetDamageBonus());

        void AskForBlessing() => ada.Call(KQ_API.kq_save_buffs, "01", ada.Account, ada.Hero, (int)KQ_BuffID.GodOfFight);

        float GetDamageBonus() =>
            InService(() => Buffs.GetBonusPercent(Hero.FindById(Service, ada.Hero)!, KQ_BuffOptionType.damage_up));
    }

    private static List<string> Names(JsonNode ranking, string column = "strNickName") =>
        [.. ranking.Rows("table1").Select(row => KQ_JSONCtrl.Get(row, column, ""))];

    private static int OwnRank(JsonNode ranking) => KQ_JSONCtrl.GetINT(ranking["table0"]![0], "iRank");

    private static JsonNode LoadHeroes(BarePlayer player, int heroClass, int page = 0) =>
        player.Call(KQ_API.kq_ranking_character, "01", player.Hero, heroClass, page);

    private JsonNode LoadWeapons(BarePlayer player, int part = (int)KQ_EquipPart.weapon) =>
        player.Call(KQ_API.kq_ranking_equipment, "1", player.Hero, WeaponOf(player), part, 0);

    private static string LoadChampion(BarePlayer player) =>
        KQ_JSONCtrl.Get(player.Call(KQ_API.kq_load_arena_champion, "01")["table0"]![0], "NickName", "");

    private void CreateHero(string name, int level, int heroClass) =>
        InService(() => Veterans.CreatePlayer(Service, name, level, device: name, slot: (byte)(heroClass - 1)));

    private long WeaponOf(BarePlayer player) =>
        InService(() => Hero.FindById(Service, player.Hero)!.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID);

    private void GiveSameWeaponWithReinforcement(BarePlayer player, int reinforcement, BarePlayer copyFrom)
    {
        long weapon = WeaponOf(player);
        long original = WeaponOf(copyFrom);
        InService(() =>
            Service.Db.Execute(
                $"""
                UPDATE item SET (item_id, grade, level, reinforcement) =
                    (SELECT item_id, grade, level, {reinforcement} FROM item WHERE guid = {original})
                WHERE guid = {weapon}
                """
            )
        );
    }

    private void AddArenaPoints(BarePlayer player, int points) =>
        InService(() => ArenaStandings.AddPoints(Hero.FindById(Service, player.Hero)!, points));
}
