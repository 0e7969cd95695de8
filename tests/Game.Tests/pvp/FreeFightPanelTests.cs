using P6NetCommon;

namespace Orvane.Game.Tests;

public sealed class FreeFightPanelTests
{
    private const long Other = 5000;

    [Fact]
    public void The_free_fight_panel_shows_kills_and_changes_grades_at_the_exact_points()
    {
        using var game = Open(KQ_StageType.freefight);
        foreach (var (kills, shown) in new[] { (7, "7"), (42, "42"), (315, "315"), (1234, "234"), (0, "0") })
        {
            game.Panel.OnFreeFightKillBoard(kills, 0, 1234);
            Assert.Equal(
                shown,
                string.Concat(
                    game.Panel.m_vKillCounts.Where(one => one.Owner.Active).Select(one => one.SpriteName![^1])
                )
            );
        }

        (float, string)[] edges =
        [
            (299.9f, "F 299 / 300"),
            (300, "E 0 / 1,200"),
            (9999, "A 1,999 / 2,000"),
            (10200, "S 10,200"),
        ];
        foreach (var (points, shown) in edges)
        {
            game.Stage.a_vMainChar!.m_fFreeFightPoint = points;
            game.Panel.ResetMeleeGrade();
            Assert.Equal(shown, $"{game.Panel.m_vMeleeGradeText![0]!.Text} {game.Panel.m_vMeleeGradeText[2]!.Text}");
        }
    }

    [Fact]
    public void Eight_fighters_with_buffs_and_bets_allocate_nothing_and_invalid_records_are_dropped()
    {
        using var game = Open(KQ_StageType.freefight);
        EnterSeven(game);

        // Without a room, the fighters would attack each other automatically. Immortal fighters are no targets, so all
        // of them stand still.
        foreach (var fighter in game.Stage.a_vDicCHARs.Values)
        {
            fighter.EnableImmotal();
            fighter.m_vImmotalFX!.Get<KQ_TimerCtrl>()!.Enabled = false;
        }

        game.Stage.OnCC_FREE_FIGHT_DATA(new() { m_lUnitID = Other, m_fFreeFightPoint = float.NaN });
        game.Stage.FreeFightOnBuff(
            new()
            {
                lAccountNo = Other,
                iBuffID = 999,
                iDuration = 30,
            }
        );
        game.Stage.FreeFightOnBuff(
            new()
            {
                lAccountNo = 1234,
                iBuffID = 101,
                iDuration = 30,
            }
        );
        game.Stage.FreeFightPreBuffNotice(new() { lValue = 999, iSecond = 15 });
        game.Skip(4);
        Assert.Equal(0, game.Stage.FindCHAR(Other)!.m_fFreeFightPoint);
        Assert.False(game.CanTap("bet"));
        Assert.True(game.Hides("text_key_buff_onslaught"));

        game.Stage.FreeFightOnBuff(
            new()
            {
                lAccountNo = Other,
                iBuffID = 106,
                iDuration = 60,
            }
        );
        game.Stage.FreeFightOnBuff(
            new()
            {
                lAccountNo = Other + 1,
                iBuffID = 101,
                iDuration = 30,
            }
        );
        game.Stage.FreeFightPreBuffNotice(new() { lValue = 102, iSecond = 15 });
        game.Panel.OnFreeFightKillBoard(3, 160, 3);
        game.Skip(4);
        game.WaitFor(() => game.CanTap("bet") && game.Shows("Onslaught"));
        Assert.Equal(0, game.BytesOfFrames());

        var crown = game.Stage.FindCHAR(Other)!.Owner.Find<UiRoot>();
        game.Skip(30);
        Assert.Equal((false, true), (game.Shows("Onslaught"), crown.Exists()));
        game.Skip(20);
        Assert.True(game.Hides("text_key_buff_god_of_the_fight"));
        Assert.False(crown.Exists());
    }

    [Fact]
    public void Damage_numbers_for_eight_fighters_are_created_in_advance()
    {
        using var game = Open(KQ_StageType.freefight);
        EnterSeven(game);
        int newest = new SceneObject("mark").InstanceId;
        HashSet<string> seen = [];
        for (int frame = 0; frame < 900; frame++)
        {
            game.Step();
            foreach (var numbers in Scenes.FindAll<KQ_DamageCtrl>())
            {
                seen.Add(numbers.Owner.Name);
                Assert.True(numbers.InstanceId < newest, $"{numbers} in frame {frame}");
            }
        }

        Assert.Superset(new HashSet<string> { "in_game_damage_hero", "in_game_damage_others" }, seen);
    }

    [Fact]
    public void The_melee_list_shows_spectators_first_and_rejects_unknown_roles_and_long_ratings()
    {
        using var game = Open(KQ_StageType.melee);
        foreach (var (index, role) in ((byte[])[1, 2, 1, 3, 0]).Index())
        {
            game.Stage.OnCC_MELEE_WATCH(
                new()
                {
                    m_lUnitID = Other + index,
                    m_strName = $"P{index}",
                    m_btMeleeBattleType = role,
                    m_strBattlelevel = new('x', 500),
                }
            );
        }

        game.Step(2);
        var list = game.Panel.a_vMeleePlayerListCtrl!;
        var rows = list
            .Owner.FindAll<KQ_MeleePlayerCtrl>()
            .OrderByDescending(row => row.Owner.LocalPosition.Y)
            .ToList();
        Assert.Equal((3, "P1", 64), (rows.Count, rows[0].a_strName, rows[0].m_vLabels![1]!.Text.Length));
        Assert.Equal(("", "P1"), (list.RemoveList(Other), list.RemoveList(Other + 1)));
    }

    private static void EnterSeven(StageClient game)
    {
        for (int i = 0; i < 7; i++)
        {
            var state = new CC_UNIT_DATA
            {
                m_iHP = int.MaxValue,
                m_lHostID = Other + i,
                m_fPosX = i,
            };
            var bundle = new CC_ENTER(state) { m_lUnitID = Other + i };
            game.Hero.WriteToRecord(bundle);
            game.Stage.OnCC_ENTER(bundle);
        }
    }

    private static StageClient Open(KQ_StageType type) => new(type, prepare: () =>
        {
            var hero = SampleGame.Account.GetCharacterDB()!;
            (hero.a_eMeleeLeagueMax, hero.a_eAutoType) = (KQ_ArenaLeagueType.Silver, KQ_AutoPlayType.none);
        });
}
