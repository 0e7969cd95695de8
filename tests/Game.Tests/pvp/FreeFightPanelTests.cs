namespace Orvane.Game.Tests;

/// <summary>Tests what the panel shows in a free fight, and in a melee with spectators.</summary>
public sealed class FreeFightPanelTests
{
    // Buffs that fighters can get in a free fight.
    private const int Onslaught = 101;
    private const int AnotherBuff = 102;
    private const int GodOfTheFight = 106;
    private const int UnknownBuff = 999;

    /// <summary>The account number of the first other fighter. The next ones have the next numbers.</summary>
    private const long OtherFighter = 5000;

    private const long UnknownFighter = 1234;

    /// <summary>Of a greater number, the panel shows the last three digits.</summary>
    [Theory]
    [InlineData(0, "0")]
    [InlineData(7, "7")]
    [InlineData(42, "42")]
    [InlineData(315, "315")]
    [InlineData(1234, "234")]
    public void The_free_fight_panel_shows_up_to_three_digits_of_the_kills(int kills, string expectedDigits)
    {
        using var game = Open(KQ_StageType.freefight);

        game.Panel.OnFreeFightKillBoard(kills, iPoint: 0, iBestKILL: 1234);

        var digits = game.Panel.m_vKillCounts.Where(digit => digit.Owner.Active);
        Assert.Equal(expectedDigits, string.Concat(digits.Select(digit => digit.SpriteName![^1])));
    }

    /// <summary>
    /// In each grade, the points are counted from 0 again. There is none above S, so it shows all points.
    /// </summary>
    [Theory]
    [InlineData(299.9f, "F", "299 / 300")]
    [InlineData(300, "E", "0 / 1,200")]
    [InlineData(9999, "A", "1,999 / 2,000")]
    [InlineData(10200, "S", "10,200")]
    public void The_free_fight_panel_shows_the_grade_and_the_points_towards_the_next_one(
        float points,
        string expectedGrade,
        string expectedProgress
    )
    {
        using var game = Open(KQ_StageType.freefight);

        game.Stage.a_vMainChar!.m_fFreeFightPoint = points;
        game.Panel.ResetMeleeGrade();

        Assert.Equal(expectedGrade, game.Panel.m_vMeleeGradeText![0]!.Text);
        Assert.Equal(expectedProgress, game.Panel.m_vMeleeGradeText[2]!.Text);
    }

    [Fact]
    public void Invalid_points_and_messages_about_unknown_buffs_or_fighters_are_ignored()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game);

        game.Stage.OnCC_FREE_FIGHT_DATA(new() { m_lUnitID = OtherFighter, m_fFreeFightPoint = float.NaN });
        GiveBuff(game, OtherFighter, UnknownBuff, seconds: 30);
        GiveBuff(game, UnknownFighter, Onslaught, seconds: 30);

        // This notice announces the next buff, on which players can bet.
        game.Stage.FreeFightPreBuffNotice(new() { lValue = UnknownBuff, iSecond = 15 });

        // Valid notices would have appeared by now.
        game.Skip(4);

        Assert.Equal(0, game.Stage.FindCHAR(OtherFighter)!.m_fFreeFightPoint);
        Assert.False(game.CanTap("bet"));
        Assert.True(game.Hides("text_key_buff_onslaught"));
    }

    [Fact]
    public void Players_see_the_buffs_of_others_while_they_last_and_can_bet_on_the_next_one()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game);

        GiveBuff(game, OtherFighter, GodOfTheFight, seconds: 60);
        GiveBuff(game, OtherFighter + 1, Onslaught, seconds: 30);
        game.Stage.FreeFightPreBuffNotice(new() { lValue = AnotherBuff, iSecond = 15 });
        game.Panel.OnFreeFightKillBoard(iKILL: 3, iPoint: 160, iBestKILL: 3);

        // The notices appear after a moment.
        game.Skip(4);
        game.WaitFor(() => game.CanTap("bet") && game.Shows("Onslaught"));

        // Showing all this allocates no memory.
        Assert.Equal(0, game.BytesOfFrames());

        // The god of the fight has a crown. The other buff is over by now.
        var crown = game.Stage.FindCHAR(OtherFighter)!.Owner.Find<UiRoot>();
        game.Skip(30);
        Assert.True(game.Hides("text_key_buff_onslaught"));
        Assert.True(crown.Exists());

        // After 60 seconds, the buff with the crown is over as well.
        game.Skip(20);
        Assert.True(game.Hides("text_key_buff_god_of_the_fight"));
        Assert.False(crown.Exists());
    }

    /// <summary>During the fight, the game must not create any, because it would stutter.</summary>
    [Fact]
    public void Damage_numbers_for_eight_fighters_are_created_in_advance()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game, canFight: true);

        // Everything that is created during the fight has a higher ID than this object.
        int newestId = new SceneObject("mark").InstanceId;
        HashSet<string> usedTemplates = [];

        // The heroes fight for 15 seconds.
        for (int frame = 0; frame < 900; frame++)
        {
            game.Step();
            foreach (var numbers in Scenes.FindAll<KQ_DamageCtrl>())
            {
                usedTemplates.Add(numbers.Owner.Name);
                Assert.True(numbers.InstanceId < newestId, $"{numbers} was created in frame {frame}.");
            }
        }

        Assert.Contains("in_game_damage_hero", usedTemplates);
        Assert.Contains("in_game_damage_others", usedTemplates);
    }

    [Fact]
    public void The_melee_list_shows_spectators_first_and_ignores_players_with_an_unknown_role()
    {
        const byte fighter = 1;
        const byte spectator = 2;
        const byte unknownRole = 3;
        const byte noRole = 0;
        using var game = Open(KQ_StageType.melee);

        AnnouncePlayer(game, OtherFighter, "Ada", fighter);
        AnnouncePlayer(game, OtherFighter + 1, "Bo", spectator);
        AnnouncePlayer(game, OtherFighter + 2, "Cleo", fighter);
        AnnouncePlayer(game, OtherFighter + 3, "Dan", unknownRole);
        AnnouncePlayer(game, OtherFighter + 4, "Eve", noRole);
        game.Step(2);

        var list = game.Panel.a_vMeleePlayerListCtrl!;
        var rows = list.Owner.FindAll<KQ_MeleePlayerCtrl>();

        // Dan and Eve are missing. Bo, the only spectator, is at the top.
        Assert.Equal(3, rows.Count);
        Assert.Equal("Bo", rows.MaxBy(row => row.Owner.LocalPosition.Y)!.a_strName);

        // Only the names of spectators are returned, because the chat says that they have left.
        Assert.Equal("Bo", list.RemoveList(OtherFighter + 1));
        Assert.Equal("", list.RemoveList(OtherFighter));
    }

    [Fact]
    public void The_melee_list_cuts_a_rating_that_is_too_long()
    {
        const byte fighter = 1;
        const int longestRating = 64;
        using var game = Open(KQ_StageType.melee);

        // The text comes from the client of another player, which could send anything.
        AnnouncePlayer(game, OtherFighter, "Ada", fighter, rating: new string('x', 500));
        game.Step(2);

        var row = Assert.Single(game.Panel.a_vMeleePlayerListCtrl!.Owner.FindAll<KQ_MeleePlayerCtrl>());
        Assert.Equal(longestRating, row.m_vLabels![1]!.Text.Length);
    }

    private static StageClient Open(KQ_StageType type) => new(type, prepare: () =>
        {
            var hero = SampleGame.Account.GetCharacterDB()!;
            hero.a_eMeleeLeagueMax = KQ_ArenaLeagueType.Silver;
            hero.a_eAutoType = KQ_AutoPlayType.none;
        });

    /// <summary>
    /// Adds the heroes of seven other players. Without a room, they would attack each other automatically. Immortal
    /// fighters are no targets, so all of them stand still.
    /// </summary>
    private static void AddSevenFighters(StageClient game, bool canFight = false)
    {
        for (int i = 0; i < 7; i++)
        {
            var state = new CC_UNIT_DATA
            {
                m_iHP = int.MaxValue,
                m_lHostID = OtherFighter + i,
                m_fPosX = i,
            };
            var record = new CC_ENTER(state) { m_lUnitID = OtherFighter + i };
            game.Hero.WriteToRecord(record);
            game.Stage.OnCC_ENTER(record);
        }

        if (canFight)
            return;

        foreach (var fighter in game.Stage.a_vDicCHARs.Values)
        {
            fighter.EnableImmotal();
            fighter.m_vImmotalFX!.Get<KQ_TimerCtrl>()!.Enabled = false;
        }
    }

    private static void GiveBuff(StageClient game, long fighter, int buff, int seconds) =>
        game.Stage.FreeFightOnBuff(
            new()
            {
                lAccountNo = fighter,
                iBuffID = buff,
                iDuration = seconds,
            }
        );

    private static void AnnouncePlayer(StageClient game, long account, string name, byte role, string rating = "") =>
        game.Stage.OnCC_MELEE_WATCH(
            new()
            {
                m_lUnitID = account,
                m_strName = name,
                m_btMeleeBattleType = role,
                m_strBattlelevel = rating,
            }
        );
}
