using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// What the main character gains, on its way to the panel and to the missions.
public partial class KQ_PlayUI
{
    private const int LastChapter = 24;
    private const int LastMission = 12;
    private const int GoldBoostRow = 1;
    private const int ExpBoostRow = 2;

    private bool m_bTryCounted;

    public override void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNone()?.AddItem();
    }

    /// <summary>Every gain of gold is followed by its bonus, even by one of 0.</summary>
    public override void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNone()?.AddGold(true);
    }

    public override void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue)
    {
        if (vUnit == Hero)
            KQ_MissionMGR.a_inst.AddMissionValue(mon_kill, 1);
    }

    public override void CalcLevelOfContribution(int iDamage, KQ_UnitBase? vAttacker)
    {
        if (a_eStageType == KQ_StageType.raid && vAttacker.Exists())
        {
            vAttacker.a_lDAMAGE += iDamage;
            a_vGamePanel.OrNone()?.UpdateDamageUI(vAttacker.a_lDAMAGE, vAttacker.a_lUnitID);
        }
        else if (a_eStageType == KQ_StageType.realtimeraid && vAttacker.Exists())
            a_vGamePanel.OrNone()?.UpdateDamageUI(vAttacker.a_lDmgCrystal, vAttacker.a_lUnitID);
    }

    public void ProgressMission(bool bSuccess)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (bSuccess && Row is { } vRow)
        {
            var bVeryLast = vRow is { a_iChapter: LastChapter, a_iMission: LastMission };
            if (vRow.a_vNext is { } vNext ? vNext.a_iChapter != vRow.a_iChapter : bVeryLast)
                vMissions.AddMissionValue(new() { [chapter_complete] = 1, [condition_chapter] = vRow.a_iChapter });

            vMissions.AddMissionValue(new() { [adv_complete] = 1 });
        }

        // Every death opens a result, and a revival lets the same run go on.
        if (!m_bTryCounted)
            vMissions.AddMissionValue(adv_try, 1);

        m_bTryCounted = true;
        vMissions.ProgressMission();
    }

    /// <summary>Keeps a field's gold per minute true while nothing is gained.</summary>
    public IEnumerator UpdateGoldLabel()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            a_vGamePanel.OrNone()?.AddGold(false);
        }
    }

    /// <summary>Grade and boosts are shares of all that the stage gave, its own reward included, each cut to a whole number.</summary>
    private static void PayClear(KQ_CharacterDB vHero, KQ_StageData vRow, KQ_StageResult eGrade)
    {
        vHero.AddEXP(vRow.a_lEXP, vHero.GetEventEXP(vRow.a_lEXP));
        vHero.AddGold(vRow.a_lGold);
        vHero.EventGold(vRow.a_lGold);
        if (eGrade != KQ_StageResult.NotBad)
        {
            var fRate = KQ_FormulaData.GetRewardRATE(eGrade) - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad);
            vHero.RewardGold((long)(fRate * vHero.a_lStageGold));
            vHero.RewardEXP((long)(fRate * vHero.a_lStageEXP));
        }

        if (Account.a_iUsedBoostGold > 0 && KQ_GlobalChartMGR.a_inst.GetData<KQ_BoostData>(KQ_ChartType.Boost, GoldBoostRow) is { } vGold)
            vHero.BoostGold((long)(vHero.a_lStageGold * vGold.a_fRate));

        if (Account.a_iUsedBoostEXP > 0 && KQ_GlobalChartMGR.a_inst.GetData<KQ_BoostData>(KQ_ChartType.Boost, ExpBoostRow) is { } vExp)
            vHero.BoostEXP((long)(vHero.a_lStageEXP * vExp.a_fRate));
    }
}
