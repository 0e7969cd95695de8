using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class BuffTests : IDisposable
{
    private const int Ten = 1,
        Five = 2,
        ArenaOnly = 3;

    private readonly TestClient client = new();
    private readonly KQ_BuffCMD buffs = new();

    public BuffTests() =>
        Load(
            (KQ_ChartType.Buff, ["iID=1 iStageFlag=16383", "iID=2 iStageFlag=9", "iID=3 iStageFlag=64"]),
            (
                KQ_ChartType.BuffOption,
                [
                    "iID=1 btBuffOptionType=1 btStatType=1 fRate=10 strOptionKey=attack",
                    "iID=2 btBuffOptionType=1 btStatType=1 fRate=5",
                    "iID=3 btBuffOptionType=8 fRate=20 strOptionKey=gold",
                ]
            ),
            (
                KQ_ChartType.BuffLink,
                [
                    "iID=1 iBuffID=1 iOptionID=3",
                    "iID=2 iBuffID=1 iOptionID=99",
                    "iID=3 iBuffID=1 iOptionID=1",
                    "iID=4 iBuffID=2 iOptionID=2",
                    "iID=5 iBuffID=3 iOptionID=1",
                ]
            )
        );

    private float AttackRate => buffs.GetBuffOptionRate(KQ_BuffOptionType.stat, KQ_StatType.AP);

    public void Dispose() => client.Dispose();

    [Fact]
    public void Different_buffs_add_up_and_a_buff_with_the_same_id_replaces_the_old_one()
    {
        EnterMission();

        buffs.AddBuff(Ten, 100, 0);
        buffs.AddBuff(Five, 100, 0);
        buffs.AddBuff(Ten, 30, 0);
        buffs.AddBuff(404, 30, 0);

        Assert.Equal([Five, Ten], buffs.GetBuffIDList());
        Assert.Equal((15, 30), (AttackRate, buffs.GetBuff(Ten)!.a_fDuration));
        buffs.RemoveBuff(Ten);
        Assert.Equal(5, AttackRate);
    }

    [Fact]
    public void An_expired_buff_removes_only_its_own_bonus()
    {
        buffs.AddBuff(Ten, 1, 0);
        EnterMission();
        buffs.AddBuff(ArenaOnly, 1, 0);
        buffs.AddBuff(Five, 3, 0);
        Assert.Equal(5, AttackRate);

        Time.Scale = 0;
        Wait(2);
        Assert.Equal([Five], buffs.GetBuffIDList());
        Assert.Equal(5, AttackRate);

        Wait(1);
        Assert.Equal((0, false), (AttackRate, buffs.ContainsKey(Five)));
    }

    [Fact]
    public void Buffs_apply_only_in_stages_and_their_totals_depend_on_the_stage_type()
    {
        buffs.AddBuff(Five, 9, 0);
        buffs.AddBuff(ArenaOnly, 9, 0);

        Assert.Equal(0, AttackRate);
        KQ_StageType[] kinds = [KQ_StageType.mission, KQ_StageType.arena, KQ_StageType.raid, KQ_StageType.count];
        Assert.Equal([5, 10, 0, 15], kinds.Select(kind => buffs.GetTotalBuffOptionRate(KQ_BuffOptionType.stat, kind)));
    }

    [Fact]
    public void Buff_durations_from_the_service_are_rounded_down_to_whole_seconds()
    {
        Charts.a_vAccountCtrl.SetServerDateNow(new DateTime(2030, 1, 1));

        buffs.AddBuffDB(Row("BuffID=1 Duration=2030-01-01T00:00:00.9"));
        buffs.AddBuffDB(Row("BuffID=2 Duration=2030-01-01T00:01:00.5 Cool=2030-01-01T00:02:00.5"));

        Assert.NotNull(buffs.GetBuffDB(Ten));
        Assert.Equal([Five], buffs.GetBuffIDList());
        Assert.Equal((60, 120), (buffs.GetBuff(Five)!.a_fDuration, buffs.GetBuff(Five)!.a_fCool));
    }

    [Fact]
    public void A_buff_of_many_days_counts_down_without_rounding_errors()
    {
        buffs.AddBuff(Five, 1_296_000, 0);
        client.Step(600, 1f / 60);
        Assert.Equal(1_295_990, buffs.GetBuff(Five)!.a_fDuration, 0.2f);
    }

    [Fact]
    public void A_buff_describes_its_effects_and_the_stages_where_they_apply()
    {
        Localization.Load(
            "key,English\nattack,Attack +{0}%\ngold,Gold +{0}%\ntext_key_ui_apply_all_stage,Everywhere\n"
                + "text_key_ui_format_apply,In {0}\ntext_key_ui_stage,Stages\ntext_key_ui_day_dungeon,Dungeon\n"
        );
        var rows = Charts.GetRows<KQ_BuffData>(KQ_ChartType.Buff).ToList();

        Assert.Equal("Gold +20%\nAttack +10%", rows[0].GetAllOptionText());
        Assert.Equal(["Everywhere", "In Stages, Dungeon"], rows.Take(2).Select(row => row.GetApplyStageText()));
    }

    [Fact]
    public void Updating_the_buff_timers_allocates_nothing()
    {
        buffs.AddBuff(Ten, 100, 100);
        buffs.UpdateBuffTimer();

        Assert.Equal(0, Garbage.Of(buffs.UpdateBuffTimer));
    }

    private static void EnterMission() => new SceneObject("screen").Add<MissionScreen>();

    private void Wait(float seconds)
    {
        client.Step(1, seconds);
        buffs.UpdateBuffTimer();
    }

    private sealed class MissionScreen : KQ_PlayUI
    {
        public override KQ_StageType a_eStageType => KQ_StageType.mission;
    }
}
