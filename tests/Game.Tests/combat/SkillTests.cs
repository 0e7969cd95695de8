using static Orvane.Game.KQ_StatType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class SkillTests : IDisposable
{
    private readonly TestClient client = new();

    public SkillTests()
    {
        KQ_TimeMGR.a_inst.Initialize();
        client.Step(2);
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Empty_stat_columns_of_a_skill_are_skipped_but_value_columns_are_read_in_order()
    {
        var row = Make<KQ_UnitSkillData>(
            "btType=1 iStatCount=3 btUseStat0=3 btUseStat2=5 iStatValue0=10 iStatValue1=20 iStatValue2=30"
                + " btImmortal=2 btFixDIR=2 iGrabCount=1 iBlendCount=4 iBlend0=5 iBlend1=6 iBlend2=6 iBlend3=7"
        );
        var skill = KQ_UnitSkillBase.CreateUnitSkill(new KQ_AIData { a_vSkill = row })!;

        Assert.Equal([10, 20, 0], new[] { HP, DL, AP }.Select(skill.GetSTAT));
        Assert.Equal((false, true, KQ_RelationType.none), (skill.a_bImmortal, skill.IsFixDIR(), skill.GetTargetType()));
        Assert.Equal([new(6, 1), new(7, 3)], skill.GetGrabBlends()!);
    }

    [Fact]
    public void Skill_level_rows_are_sorted_and_report_the_next_level_that_is_out_of_reach()
    {
        Load(
            (KQ_ChartType.CharSkill, ["iID=1", "iID=2"]),
            (
                KQ_ChartType.CharSkillLevel,
                [
                    "iID=1 iSkillID=1 iLevel=3 iNeedLevel=20 iGoldCost=30",
                    "iID=2 iSkillID=1 iLevel=1 iNeedLevel=1 iGoldCost=10",
                    "iID=3 iSkillID=1 iLevel=2 iNeedLevel=10",
                    "iID=4 iSkillID=77 iLevel=1",
                ]
            )
        );
        var row = Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 1)!;

        Assert.Equal([2, 3, 3], new[] { 5, 10, 25 }.Select(row.CharLevelToSkillLevel));
        Assert.Equal([0, 10, 0, 30, 0], Enumerable.Range(0, 5).Select(row.getCostGold));
        Assert.Equal(0, Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 2)!.CharLevelToSkillLevel(50));
    }

    [Fact]
    public void Each_skill_stat_has_its_own_level_and_item_skills_use_the_level_of_the_item()
    {
        Fill(KQ_ChartType.CoreLevel, "iID=10 fLC=10", "iID=12 fLC=12", "iID=13 fLC=13");
        Fill(KQ_ChartType.Formula, Formula(AP, 0, 1) + " btBasicStat=1", Formula(DP, 0, 1), Formula(HP, 0, 1));
        const string Row =
            "iCoreLevel=10 fCoreINC=1.5 iStatCount=2 btUseStat0=2 btUseStat1=1 fStatRate0=1 fStatRate1=2 fStat0=50";
        var (own, ofItem) = (Skill(Row), (KQ_ItemSkill)Skill(Row + " btType=2"));
        own.a_iSkillLevel![1] = 3;
        ofItem.a_iItemCoreLevel = 13;

        Assert.Equal([1200, 1000, 0], new[] { AP, DP, HP }.Select(stat => own.CalcSTAT(stat)));
        Assert.Equal([1300, 1300, 1], new[] { AP, DP, HP }.Select(stat => ofItem.CalcSTAT(stat)));
    }

    [Fact]
    public void Overforce_starts_charging_when_the_cooldown_ends_and_raises_its_rate()
    {
        Fill(KQ_ChartType.Formula, Formula(OverForceMinimumDB, 0.2f));
        var skill = Skill("btType=1 fReuseTime=1 fOverForceTime=10 fOverForceChargingRate=1.5 fOverForceFinalRate=2");

        skill.Invoke(null);
        Wait(skill, 0.5f);
        skill.a_UseTutorial = true;
        Wait(skill, 9);
        Assert.Equal((false, 0.5f), (skill.IsReady(), skill.a_fReuseTime));

        skill.a_UseTutorial = false;
        Wait(skill, 1);
        Assert.Equal((true, 9, 1), (skill.IsReady(), skill.a_fOverforceCoolTime, skill.GetOverforceRate()));
        Wait(skill, 4);
        Assert.Equal(1.1875f, skill.GetOverforceRate());
        Wait(skill, 6);
        Assert.Equal(2, skill.GetOverforceRate());
    }

    [Fact]
    public void Buffs_cut_cooldowns_by_whole_seconds_and_the_ancient_passive_by_a_percentage()
    {
        Fill(KQ_ChartType.Formula, Formula(AncientFinalPassive, 5));
        var character = new KQ_CharacterDB();
        var passive = Skill("iID=1000005 iStatCount=1 btUseStat0=40");
        passive.a_iSkillLevel![0] = 2;
        character.AddSKILL(passive, false);
        var ancient = Skill("btType=1 btGroupType=10 fReuseTime=100");

        Assert.Equal(9, Skill("btType=1 fReuseTime=10").GetReuseTime(User(new(), 15)));
        Assert.Equal(0, ancient.GetReuseTime(null));
        Assert.Equal(100, ancient.GetReuseTime(User(character, 0)));
        passive.a_IsLearning = true;
        Assert.Equal(45, ancient.GetReuseTime(User(character, 50)));

        ancient.AncinetFirstReuseTime();
        ancient.AncientGroupTime();
        Assert.Equal(60, ancient.a_fReuseTime);
    }

    [Theory]
    [InlineData(2, 5, 2.5f, true, KQ_SkillStatus.TooClose)]
    [InlineData(2, 5, 4.5f, true, KQ_SkillStatus.TooFar)]
    [InlineData(2, 5, 4.5f, false, KQ_SkillStatus.Ready)]
    [InlineData(9, 5, 5, false, KQ_SkillStatus.Ready)]
    [InlineData(9, 5, 4.9f, false, KQ_SkillStatus.TooClose)]
    [InlineData(0, 0.5f, 0, true, KQ_SkillStatus.Ready)]
    public void The_distance_to_the_target_decides_whether_a_skill_is_ready(
        float least,
        float most,
        float distance,
        bool revise,
        KQ_SkillStatus expected
    )
    {
        var skill = Skill($"btType=1 fRangeMIN={least} fRangeMAX={most} fReviseMIN=1 fReviseMAX=1");
        var (unit, target) = (Unit<KQ_UnitBase>(), Unit<KQ_UnitBase>());
        (unit.m_fRadius, target.m_fRadius) = (0.5f, 1.5f);
        target.ResetPOS(new(0, 0, distance + 2));

        Assert.Equal(expected, skill.GetStatus(unit, target, revise));
        Assert.Equal(KQ_SkillStatus.NoHost, skill.GetStatus(null, target, revise));
        Assert.Equal(KQ_SkillStatus.NoTarget, skill.GetStatus(null, null, revise));
    }

    [Fact]
    public void The_distance_to_the_spawn_point_ignores_height_and_the_radius_of_the_unit()
    {
        var unit = Unit<KQ_UnitBase>();
        unit.m_fRadius = 1;
        unit.ResetDB(null, null, vBasePOS: new(0, 9, 0), vPOS: new(3, 0, 0), default, 0, 0);

        Assert.Equal(
            KQ_SkillStatus.Ready,
            Skill("iID=11000000 btType=1 fRangeMIN=3 fRangeMAX=3").GetStatus(unit, unit, false)
        );
    }

    [Theory]
    [InlineData(KQ_RelationType.enemy, KQ_UnitType.Char, false, true)]
    [InlineData(KQ_RelationType.alliance, KQ_UnitType.Char, false, false)]
    [InlineData(KQ_RelationType.all, KQ_UnitType.Char, false, true)]
    [InlineData(KQ_RelationType.all, KQ_UnitType.Char, true, false)]
    [InlineData(KQ_RelationType.enemy, KQ_UnitType.Scene, true, true)]
    public void Skill_targets_match_the_required_relation_and_are_alive_unless_they_are_scenery(
        KQ_RelationType side,
        KQ_UnitType type,
        bool dead,
        bool expected
    )
    {
        var target = Unit<Foe>();
        (target.m_eUnitTYPE, target.Dead) = (type, dead);

        Assert.Equal(expected, Skill($"btTargetType={(int)side}").CheckTarget(Unit<KQ_CharacterCtrl>(), target));
    }

    [Fact]
    public void A_grab_uses_an_animation_that_the_target_supports()
    {
        var grab = Skill("iGrabCount=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6");
        var (foe, rock) = (Unit<Foe>(), Unit<KQ_UnitBase>());

        Assert.Equal(
            (true, false, true),
            (grab.CheckGrabBlend(foe), grab.CheckGrabBlend(rock), Skill("iID=1").CheckGrabBlend(rock))
        );
        Assert.Equal((true, 6), (grab.ResetGrabBlend(foe), grab.GetBlend()));
        foe.Dead = true;
        Assert.Equal((false, 4), (grab.ResetGrabBlend(foe), grab.GetBlend()));
    }

    [Theory]
    [InlineData(10, 10, 9)]
    [InlineData(10, 30, 7)]
    [InlineData(9, 30, 7)]
    [InlineData(30, 30, 21)]
    public void Cooldown_reductions_of_whole_seconds_are_not_lost_to_rounding(int seconds, int cut, int left) =>
        Assert.Equal(left, Skill($"btType=1 fReuseTime={seconds}").GetReuseTime(User(new(), cut)));

    [Fact]
    public void Follow_up_skills_share_the_ID_of_the_first_skill_and_never_loop()
    {
        Fill(KQ_ChartType.CharSkill, "iID=2 btType=3 iNextID=3 fReuseTime=9", "iID=3 btType=3 iNextID=1");
        var host = Skill("iID=1 btType=1 btGroupType=2 iNextID=2");

        var last = host.GetNextSKILL()!.GetNextSKILL()!;

        Assert.Equal([2, 3], host.a_dicSERIES!.Keys);
        Assert.Equal((3, 1, KQ_SkillGroup.AirBorne), (last.a_iID, last.GetSKILLID(), last.GetSkillGROUP()));
        Assert.Equal(0, host.GetNextSKILL()!.GetReuseTime(null));
        Assert.Null(last.GetNextSKILL());
        Assert.Null(
            KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 2))
        );
    }

    [Fact]
    public void A_combo_skill_plays_each_animation_once()
    {
        var combo = Skill("iID=1 btType=1 iNextID=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6 fBlendRate2=1.5");
        List<(int, float)> played = [];

        for (KQ_SkillBase? step = combo; step != null; step = step.GetNextSKILL())
            played.Add((step.GetBlend(), step.GetBlendRate()));

        Assert.Equal([(4, 0), (5, 0), (6, 1.5f)], played);
        Assert.Equal(4, combo.GetBlend());
    }

    [Fact]
    public void Skill_levels_are_saved_as_JSON_and_sent_to_the_service()
    {
        const string Row = "iID=12 iStatCount=2 btUseStat0=1 btUseStat1=2";
        var (skill, copy) = (Skill(Row), Skill(Row));
        skill.FromJSON(TestTables.Row("StatLevel1=4 Learning=1"));

        copy.FromJSON(skill.ToJSON());

        Assert.Equal("""{"v5":"12","v6":"1","v8":"1","v9":"4","v10":"0"}""", copy.ToAPI()!.ToString());
    }

    private static KQ_CharSkillBase Skill(string row) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(Make<KQ_CharSkillData>(row))!;

    private void Wait(KQ_SkillBase skill, float seconds)
    {
        client.Step(1, seconds);
        skill.Update();
    }

    private static T Unit<T>()
        where T : KQ_UnitBase, new() => new SceneObject("unit").Add<T>();

    // A fifth of the cooldown reduction comes from the stage, and the rest comes from the character record.
    private static KQ_CharacterCtrl User(KQ_CharacterDB character, int cooldownCut)
    {
        Load(
            (KQ_ChartType.Buff, ["iID=1 iStageFlag=-1", "iID=2 iStageFlag=-1"]),
            (
                KQ_ChartType.BuffOption,
                [
                    $"iID=1 btBuffOptionType=3 fRate={cooldownCut / 5}",
                    $"iID=2 btBuffOptionType=3 fRate={cooldownCut * 4 / 5}",
                ]
            ),
            (KQ_ChartType.BuffLink, ["iID=1 iBuffID=1 iOptionID=1", "iID=2 iBuffID=2 iOptionID=2"]),
            (KQ_ChartType.Formula, [Formula(AncientFinalPassive, 5)])
        );
        new SceneObject("screen").Add<KQ_PlayUI>();
        var unit = Unit<KQ_CharacterCtrl>();
        unit.ResetDB(character, null, default, default, default, 0, 0);
        character.a_vBuffCMD.Clean();
        unit.a_vBuffCMD.AddBuff(1, 60, 0);
        character.a_vBuffCMD.AddBuff(2, 60, 0);
        return unit;
    }

    private sealed class Foe : KQ_UnitBase
    {
        public bool Dead { get; set; }

        public override bool IsDead() => Dead;

        public override KQ_RelationType GetRelationType() => KQ_RelationType.enemy;

        public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) => [6];
    }
}
