using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// What the main character gains, on its way to the panel and to the missions.
public partial class KQ_PlayUI
{
    private const int LastChapter = 24;
    private const int LastMission = 12;

    private bool m_bTryCounted;

    public override void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNull()?.AddItem();
    }

    /// <summary>Every gain of gold is followed by its bonus, even by one of 0.</summary>
    public override void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNull()?.AddGold(true);
    }

    public override void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue)
    {
        if (vUnit == Hero)
            KQ_MissionMGR.a_inst.AddMissionValue(mon_kill, 1);
    }

    public override void CalcLevelOfContribution(int iDamage, KQ_UnitBase? vAttacker)
    {
        if (vAttacker.Exists())
            Mode.ShowContribution(vAttacker, iDamage);
    }

    internal void ShowShare(long lUnitID, int iDamage, int iBossHP)
    {
        if (iBossHP > 0 && a_vGamePanel.OrNull() is { } vPanel && Mode is { TeamShareOfBossHealth: > 0 and var fPart })
            Mode.FindPlayerList(vPanel).OrNull()?.SetContributeLabel(lUnitID, iDamage / (iBossHP * fPart) * 100);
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
            a_vGamePanel.OrNull()?.AddGold(false);
        }
    }
}
