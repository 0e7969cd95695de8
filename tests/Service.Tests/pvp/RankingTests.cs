using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class RankingTests : RunningService
{
    private static readonly TimeSpan Hour = TimeSpan.FromHours(1);

    [Fact]
    public void Heroes_are_ranked_by_experience_within_their_world_and_class_with_twenty_per_page()
    {
        var ada = LogInWithHero("Ada", level: 5);
        long hero = ada.Hero;
        Service.RunInTransaction(() =>
            Enumerable
                .Range(0, 22)
                .Select(n => Veterans.CreatePlayer(Service, $"H{n}", 10 + n / 2, $"d{n}", (byte)(n % 2)))
                .ToList()
        );
        Service.RunInTransaction(() => Service.Db.Execute($"UPDATE account SET world = 2 WHERE nickname = 'H21'"));
        JsonNode Page(int type, int page, long own) => ada.Call(KQ_API.kq_ranking_character, "01", own, type, page);

        Assert.Equal(["H20", "H18", "H19"], Names(Page(0, 0, hero)).Take(3));
        Assert.Equal(["H1", "Ada"], Names(Page(0, 1, hero)));
        Assert.Equal([21, 22], Page(0, 1, hero).Rows("table1").Select(row => KQ_JSONCtrl.GetINT(row, "iRank")));
        Assert.Equal(
            [22, 12, 0, 0],
            new[] { Page(0, 0, hero), Page(1, 0, hero), Page(2, 0, hero), Page(2, 0, 0) }.Select(OwnRank)
        );
        Assert.Equal(10, Names(Page(2, 0, 0)).Count);

        var beyond = Page(0, int.MaxValue, hero);
        Assert.Equal((0, 50 * 60), (beyond["table1"]!.Count, KQ_JSONCtrl.GetINT(beyond["table2"]![0], "iSecond")));
    }

    [Fact]
    public void Gear_is_ranked_by_core_level_and_only_while_equipped_in_the_current_set()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        long hero = ada.Hero;
        long other = bo.Hero;
        long WeaponOf(long serial) =>
            Service.RunInTransaction(() =>
                Hero.FindById(Service, serial)!.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID
            );
        var (own, others) = (WeaponOf(hero), WeaponOf(other));
        JsonNode Page() => ada.Call(KQ_API.kq_ranking_equipment, "1", hero, own, 0, 0);

        Service.RunInTransaction(() =>
            Service.Db.Execute(
                $"""
                UPDATE item SET (item_id, grade, level, reinforcement) = (SELECT item_id, grade, level, 5 FROM item WHERE guid = {own})
                WHERE guid = {others}
                """
            )
        );
        Service.RunInTransaction(() => Service.Db.Execute($"UPDATE item SET reinforcement = 0 WHERE guid = {own}"));
        Assert.Equal(["Bo", "Ada"], Names(Page()));
        Assert.Equal((2, 5), (OwnRank(Page()), KQ_JSONCtrl.GetINT(Page()["table1"]![0], "btTranscend")));

        Service.RunInTransaction(() =>
            Service.Db.Execute($"UPDATE item SET worn0 = 0, worn1 = 1 WHERE guid = {others}")
        );
        Assert.Equal(["Ada"], Names(Page()));
        Assert.Empty(Names(ada.Call(KQ_API.kq_ranking_equipment, "1", hero, own, 77, 0)));
    }

    [Fact]
    public void The_first_in_the_arena_becomes_champion_every_hour_and_reign_times_are_counted()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        long hero = ada.Hero;
        long other = bo.Hero;
        string Reigning() =>
            KQ_JSONCtrl.Get(ada.Call(KQ_API.kq_load_arena_champion, "01")["table0"]![0], "NickName", "");
        JsonNode Hall(int type) => ada.Call(KQ_API.kq_load_hall_of_honor, "01", ada.Account, hero, type);

        Win(hero, 10);
        Assert.Equal("", Reigning());
        Service.Advance(2 * Hour);
        Win(other, 20);
        Assert.Equal("Ada", Reigning());
        Service.Advance(3 * Hour);
        Assert.Equal("Bo", Reigning());
        Win(hero, 20);
        Service.Advance(2 * Hour);

        // Ada was champion from 11:00 to 13:00 and since 16:00, Bo in between. It is now 17:10.
        Assert.Equal(["Ada", "Bo"], Names(Hall(0), "NickName"));
        Assert.Equal(["Bo", "Ada"], Names(Hall(1), "NickName"));
        Assert.Equal(
            [1, 190 * 60, 2, 120 * 60],
            new[] { "My RankS", "SumSec", "My RankC", "ConSec" }.Select(key =>
                KQ_JSONCtrl.GetINT(Hall(0)["table0"]![0], key)
            )
        );
    }

    [Fact]
    public void The_champions_blessing_needs_a_champion_and_has_a_cooldown_of_four_hours()
    {
        var ada = LogInWithHero("Ada", level: 20);
        long hero = ada.Hero;
        float Bonus() =>
            Service.RunInTransaction(() =>
                Buffs.GetBonusPercent(Hero.FindById(Service, hero)!, KQ_BuffOptionType.damage_up)
            );
        float Ask()
        {
            ada.Call(KQ_API.kq_save_buffs, "01", ada.Account, hero, (int)KQ_BuffID.GodOfFight);
            return Bonus();
        }

        Assert.Equal(0, Ask());
        Win(hero, 10);
        Service.Advance(Hour);
        Assert.Equal(10, Ask());
        Service.Advance(3.9 * Hour);
        Assert.Equal(0, Ask());
        Service.Advance(0.2 * Hour);
        Assert.Equal(10, Ask());
    }

    private static List<string> Names(JsonNode reply, string key = "strNickName") =>
        [.. reply.Rows("table1").Select(row => KQ_JSONCtrl.Get(row, key, ""))];

    private static int OwnRank(JsonNode reply) => KQ_JSONCtrl.GetINT(reply["table0"]![0], "iRank");

    private void Win(long hero, int points) =>
        Service.RunInTransaction(() => ArenaStandings.AddPoints(Hero.FindById(Service, hero)!, points));
}
