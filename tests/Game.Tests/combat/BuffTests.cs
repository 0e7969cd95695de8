using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests which buffs a hero has, how long, and how much they add.</summary>
public sealed class BuffTests : IDisposable
{
    // IDs of buffs. The names say how much attack they add in percent, and where.
    private const int TenEverywhere = 1;
    private const int FiveInAdventures = 2;
    private const int TenInArena = 3;

    private readonly TestClient client = new();
    private readonly KQ_BuffCMD buffs = new();

    public BuffTests()
    {
        // Each bit stands for a mode: 1 for the adventure, 8 for daily dungeons, 64 for the arena.
        const int everywhere = 16383;
        const int tenPercentAttack = 1;
        const int fivePercentAttack = 2;
        const int twentyPercentGold = 3;
        const int unknownEffect = 99;
        Load(
            (
                KQ_ChartType.Buff,
                [
                    $"iID={TenEverywhere} iStageFlag={everywhere}",
                    $"iID={FiveInAdventures} iStageFlag={1 + 8}",
                    $"iID={TenInArena} iStageFlag=64",
                ]
            ),
            (
                KQ_ChartType.BuffOption,
                [
                    $"iID={tenPercentAttack} btBuffOptionType=1 btStatType=1 fRate=10 strOptionKey=attack",
                    $"iID={fivePercentAttack} btBuffOptionType=1 btStatType=1 fRate=5",
                    $"iID={twentyPercentGold} btBuffOptionType=8 fRate=20 strOptionKey=gold",
                ]
            ),
            (
                KQ_ChartType.BuffLink,
                [
                    $"iID=1 iBuffID={TenEverywhere} iOptionID={twentyPercentGold}",
                    $"iID=2 iBuffID={TenEverywhere} iOptionID={unknownEffect}",
                    $"iID=3 iBuffID={TenEverywhere} iOptionID={tenPercentAttack}",
                    $"iID=4 iBuffID={FiveInAdventures} iOptionID={fivePercentAttack}",
                    $"iID=5 iBuffID={TenInArena} iOptionID={tenPercentAttack}",
                ]
            )
        );
    }

    /// <summary>Percentage that all buffs add to the attack value now.</summary>
    private float AttackBonus => buffs.GetBuffOptionRate(KQ_BuffOptionType.stat, KQ_StatType.AP);

    public void Dispose() => client.Dispose();

    [Fact]
    public void Different_buffs_add_up_and_a_buff_with_the_same_id_replaces_the_old_one()
    {
        EnterAdventure();

        AddBuff(TenEverywhere, seconds: 100);
        AddBuff(FiveInAdventures, seconds: 100);
        Assert.Equal(10 + 5, AttackBonus);

        // The same buff begins again, so its bonus does not count twice.
        AddBuff(TenEverywhere, seconds: 30);
        Assert.Equal(10 + 5, AttackBonus);
        Assert.Equal(30, buffs.GetBuff(TenEverywhere)!.a_fDuration);

        buffs.RemoveBuff(TenEverywhere);
        Assert.Equal(5, AttackBonus);
    }

    /// <summary>Bonuses with the same key are added up. Rows of bonuses on stats count the stats from 1.</summary>
    [Theory]
    [InlineData(KQ_BuffOptionType.stat, 1, 100)]
    [InlineData(KQ_BuffOptionType.gold, 0, 800)]
    [InlineData(KQ_BuffOptionType.gold, 3, 803)]
    public void The_key_of_a_bonus_consists_of_its_type_and_its_stat(KQ_BuffOptionType type, int stat, int key) =>
        Assert.Equal(key, CreateRow<KQ_BuffOptionData>($"btBuffOptionType={(int)type} btStatType={stat}").GetKey());

    [Fact]
    public void Unknown_buffs_are_ignored()
    {
        const int unknownBuff = 404;

        AddBuff(unknownBuff, seconds: 30);

        Assert.Empty(buffs.GetBuffIDList());
    }

    [Fact]
    public void A_buff_ends_after_its_duration_even_while_the_game_is_paused()
    {
        EnterAdventure();
        AddBuff(FiveInAdventures, seconds: 3);

        // Pause the game.
        Time.Scale = 0;

        Wait(2);
        Assert.Equal(5, AttackBonus);

        Wait(1);
        Assert.Equal(0, AttackBonus);
        Assert.False(buffs.ContainsKey(FiveInAdventures));
    }

    /// <summary>
    /// A stage counts only the buffs that begin in it, and only if they work in its mode. When a buff ends, what it has
    /// added is subtracted again.
    /// </summary>
    [Fact]
    public void A_buff_that_added_nothing_in_a_stage_also_takes_nothing_away_when_it_ends()
    {
        // Both buffs add nothing: the first begins before the adventure, and the second works only in the arena.
        AddBuff(TenEverywhere, seconds: 1);
        EnterAdventure();
        AddBuff(TenInArena, seconds: 1);

        AddBuff(FiveInAdventures, seconds: 9);
        Assert.Equal(5, AttackBonus);

        // Now the first two buffs end.
        Wait(2);
        Assert.Equal([FiveInAdventures], buffs.GetBuffIDList());
        Assert.Equal(5, AttackBonus);
    }

    [Fact]
    public void The_total_bonus_for_a_mode_includes_only_buffs_that_work_there()
    {
        AddBuff(FiveInAdventures, seconds: 9);
        AddBuff(TenInArena, seconds: 9);

        Assert.Equal(5, TotalAttackBonusIn(KQ_StageType.mission));
        Assert.Equal(10, TotalAttackBonusIn(KQ_StageType.arena));

        // Neither buff works in raids.
        Assert.Equal(0, TotalAttackBonusIn(KQ_StageType.raid));

        const KQ_StageType allModesTogether = KQ_StageType.count;
        Assert.Equal(5 + 10, TotalAttackBonusIn(allModesTogether));

        float TotalAttackBonusIn(KQ_StageType mode) => buffs.GetTotalBuffOptionRate(KQ_BuffOptionType.stat, mode);
    }

    [Fact]
    public void Buff_durations_from_the_service_are_rounded_down_to_whole_seconds()
    {
        Charts.a_vAccountCtrl.SetServerDateNow(new DateTime(2030, 1, 1));

        // The buff ends after 60.5 seconds, and can be used again after 120.5 seconds.
        buffs.AddBuffDB(Row($"BuffID={FiveInAdventures} Duration=2030-01-01T00:01:00.5 Cool=2030-01-01T00:02:00.5"));

        var buff = buffs.GetBuff(FiveInAdventures)!;
        Assert.Equal(60, buff.a_fDuration);
        Assert.Equal(120, buff.a_fCool);
    }

    [Fact]
    public void A_buff_from_the_service_that_lasts_less_than_a_second_does_not_begin()
    {
        Charts.a_vAccountCtrl.SetServerDateNow(new DateTime(2030, 1, 1));

        buffs.AddBuffDB(Row($"BuffID={TenEverywhere} Duration=2030-01-01T00:00:00.9"));

        Assert.Empty(buffs.GetBuffIDList());

        // But the game keeps the record, which also says when the buff can be used again.
        Assert.NotNull(buffs.GetBuffDB(TenEverywhere));
    }

    /// <summary>
    /// A float is not precise enough to subtract the short time of a frame from the many seconds of 15 days.
    /// </summary>
    [Fact]
    public void A_buff_of_many_days_counts_down_without_rounding_errors()
    {
        const int fifteenDays = 15 * 24 * 60 * 60;
        AddBuff(FiveInAdventures, seconds: fifteenDays);

        // Ten seconds pass, with 60 frames per second.
        client.Step(frames: 10 * 60, secondsPerFrame: 1 / 60f);

        Assert.Equal(fifteenDays - 10, buffs.GetBuff(FiveInAdventures)!.a_fDuration, tolerance: 0.2f);
    }

    [Fact]
    public void A_buff_describes_all_effects_that_the_game_knows()
    {
        Localization.Load(
            """
            key,English
            attack,Attack +{0}%
            gold,Gold +{0}%
            """
        );

        // This buff adds 20 % gold and 10 % attack. It also has an effect that the game does not know.
        var buff = Charts.GetData<KQ_BuffData>(KQ_ChartType.Buff, TenEverywhere)!;

        Assert.Equal("Gold +20%\nAttack +10%", buff.GetAllOptionText());
    }

    [Fact]
    public void A_buff_names_the_modes_in_which_it_works()
    {
        Localization.Load(
            """
            key,English
            text_key_ui_apply_all_stage,Everywhere
            text_key_ui_format_apply,In {0}
            text_key_ui_stage,Stages
            text_key_ui_day_dungeon,Dungeon
            """
        );
        var everywhere = Charts.GetData<KQ_BuffData>(KQ_ChartType.Buff, TenEverywhere)!;
        var inAdventures = Charts.GetData<KQ_BuffData>(KQ_ChartType.Buff, FiveInAdventures)!;

        Assert.Equal("Everywhere", everywhere.GetApplyStageText());

        // This buff also works in daily dungeons.
        Assert.Equal("In Stages, Dungeon", inAdventures.GetApplyStageText());
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void Updating_the_buff_timers_allocates_nothing()
    {
        buffs.AddBuff(TenEverywhere, iDuration: 100, iCool: 100);
        buffs.UpdateBuffTimer();

        Assert.Equal(0, Garbage.BytesAllocatedBy(buffs.UpdateBuffTimer));
    }

    private void AddBuff(int buff, int seconds) => buffs.AddBuff(buff, seconds, iCool: 0);

    private static void EnterAdventure() => new SceneObject("screen").Add<AdventureScreen>();

    private void Wait(float seconds)
    {
        client.Step(1, seconds);
        buffs.UpdateBuffTimer();
    }

    private sealed class AdventureScreen : KQ_PlayUI
    {
        public override KQ_StageType a_eStageType => KQ_StageType.mission;
    }
}
