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

    [Fact]
    public void The_free_fight_panel_shows_the_last_three_digits_of_the_number_of_kills()
    {
        using var game = Open(KQ_StageType.freefight);

        Assert.Equal("0", DigitsAfter(kills: 0));
        Assert.Equal("7", DigitsAfter(kills: 7));
        Assert.Equal("42", DigitsAfter(kills: 42));
        Assert.Equal("315", DigitsAfter(kills: 315));
        Assert.Equal("234", DigitsAfter(kills: 1234));

        string DigitsAfter(int kills)
        {
            game.Panel.OnFreeFightKillBoard(kills, iPoint: 0, iBestKILL: 1234);
            var digits = game.Panel.m_vKillCounts.Where(digit => digit.Owner.Active);

            // Each digit is a picture, whose name ends with the digit.
            return string.Concat(digits.Select(digit => digit.SpriteName![^1]));
        }
    }

    /// <summary>In each grade, the points are counted from 0 again.</summary>
    [Fact]
    public void The_free_fight_panel_shows_the_grade_and_the_points_towards_the_next_one()
    {
        using var game = Open(KQ_StageType.freefight);

        AssertPanelShows("F", "299 / 300", points: 299.9f);

        // Grade E goes from 300 to 1,500 points, and grade A from 8,000 to 10,000.
        AssertPanelShows("E", "0 / 1,200", points: 300);
        AssertPanelShows("A", "1,999 / 2,000", points: 9999);

        // There is no grade above S, so it shows all points.
        AssertPanelShows("S", "10200", points: 10200);

        void AssertPanelShows(string grade, string progress, float points)
        {
            game.Stage.a_vMainChar!.m_fFreeFightPoint = points;
            game.Panel.ResetMeleeGrade();

            Assert.Equal(grade, game.Panel.m_vMeleeGradeText![0]!.Text);
            Assert.Equal(progress, game.Panel.m_vMeleeGradeText[2]!.Text);
        }
    }

    [Fact]
    public void Invalid_messages_about_a_free_fight_are_ignored()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game);

        // A message about points must contain a number.
        game.Stage.OnCC_FREE_FIGHT_DATA(new() { m_lUnitID = OtherFighter, m_fFreeFightPoint = float.NaN });
        Assert.Equal(0, game.Stage.FindCHAR(OtherFighter)!.m_fFreeFightPoint);

        // A message about a buff must name a known buff and a known fighter. In each of these, one of them is unknown.
        // A valid message would be shown within four seconds.
        GiveBuff(game, OtherFighter, UnknownBuff, seconds: 30);
        GiveBuff(game, UnknownFighter, Onslaught, seconds: 30);
        game.SkipSeconds(4);
        Assert.True(game.IsTextAbsent("text_key_buff_onslaught"));

        // A message about the next buff must name a known one. Otherwise, players cannot bet on it.
        AnnounceNextBuff(game, UnknownBuff);
        game.SkipSeconds(4);
        Assert.False(game.CanTap("bet"));
    }

    [Fact]
    public void Players_see_the_buffs_of_others_while_they_last()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game);

        GiveBuff(game, OtherFighter, GodOfTheFight, seconds: 60);
        GiveBuff(game, OtherFighter + 1, Onslaught, seconds: 30);
        game.WaitForText("Onslaught");

        // The god of the fight has a crown.
        var crown = game.Stage.FindCHAR(OtherFighter)!.Owner.Find<UiRoot>();
        Assert.True(crown.Exists());

        // After 30 seconds, only the crown is left.
        game.SkipSeconds(30);
        Assert.True(game.IsTextAbsent("text_key_buff_onslaught"));
        Assert.True(crown.Exists());

        // After 60 seconds, the crown is gone as well.
        game.SkipSeconds(30);
        Assert.True(game.IsTextAbsent("text_key_buff_god_of_the_fight"));
        Assert.False(crown.Exists());
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void Notices_about_current_buffs_and_bets_on_the_next_one_allocate_no_memory()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game);

        GiveBuff(game, OtherFighter, GodOfTheFight, seconds: 60);
        GiveBuff(game, OtherFighter + 1, Onslaught, seconds: 30);
        AnnounceNextBuff(game, AnotherBuff);
        game.Panel.OnFreeFightKillBoard(iKILL: 3, iPoint: 160, iBestKILL: 3);

        // Wait until all of this is shown.
        game.SkipSeconds(4);
        game.WaitFor(() => game.CanTap("bet") && game.Shows("Onslaught"));

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    /// <summary>
    /// Damage numbers show how much health a hit has cost. Creating them during the fight would interrupt the game.
    /// </summary>
    [Fact]
    public void Damage_numbers_for_eight_fighters_are_created_before_the_fight()
    {
        using var game = Open(KQ_StageType.freefight);
        AddSevenFighters(game, canFight: true);

        // Each new object gets a higher ID than all objects before it.
        int lastIdBeforeFight = new SceneObject("last").InstanceId;
        HashSet<string> usedTemplates = [];

        // Let them fight. All damage numbers in the scene must be older than the fight.
        const int framesOfFifteenSeconds = 15 * 60;
        for (int frame = 0; frame < framesOfFifteenSeconds; frame++)
        {
            game.Step();
            foreach (var numbers in Scenes.FindAll<KQ_DamageCtrl>())
            {
                usedTemplates.Add(numbers.Owner.Name);
                Assert.True(numbers.InstanceId < lastIdBeforeFight, $"{numbers} was created in frame {frame}.");
            }
        }

        // The player's hero and the others have been hit, so both kinds of numbers were needed.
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

        // Dan and Eve are missing. Bo, the only spectator, is at the top.
        var rows = game.Panel.a_vMeleePlayerListCtrl!.Owner.FindAll<KQ_MeleePlayerCtrl>();
        Assert.Equal(3, rows.Count);
        Assert.Equal("Bo", rows.MaxBy(row => row.Owner.LocalPosition.Y)!.a_strName);
    }

    /// <summary>The chat uses this name to say who has left. Fighters have a notice of their own.</summary>
    [Fact]
    public void Removing_a_player_from_the_melee_list_returns_the_name_only_for_a_spectator()
    {
        const long ada = 5000;
        const long bo = 5001;
        const byte fighter = 1;
        const byte spectator = 2;
        using var game = Open(KQ_StageType.melee);
        AnnouncePlayer(game, ada, "Ada", fighter);
        AnnouncePlayer(game, bo, "Bo", spectator);

        var list = game.Panel.a_vMeleePlayerListCtrl!;
        Assert.Equal("", list.RemoveList(ada));
        Assert.Equal("Bo", list.RemoveList(bo));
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

    /// <summary>Announces a buff that a fighter will get soon. Players can bet on it.</summary>
    private static void AnnounceNextBuff(StageClient game, int buff) =>
        game.Stage.FreeFightPreBuffNotice(new() { lValue = buff, iSecond = 15 });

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
