using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// Gains of the main character: updates the in-game display, and counts them for missions.
public partial class KQ_PlayUI
{
    private const int LastChapter = 24;
    private const int LastMission = 12;

    /// <summary>Called when a unit has gained an item. Updates the number of items on the display.</summary>
    public override void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNull()?.AddItem();
    }

    /// <summary>
    /// Called after each gain of gold with its bonus, which can be 0. So this is also the moment to show the gold
    /// itself.
    /// </summary>
    public override void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount)
    {
        if (vUnitDB == Hero)
            a_vGamePanel.OrNull()?.AddGold(bGet: true);
    }

    /// <summary>Counts a killed monster for the missions. The condition and the value are ignored.</summary>
    public override void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue)
    {
        if (vUnit == Hero)
            KQ_MissionMGR.a_inst.AddMissionValue(mon_kill, 1);
    }

    /// <summary>Shows how much of the damage to the boss a hero has done, in modes that show it.</summary>
    public override void CalcLevelOfContribution(int iDamage, KQ_UnitBase? vAttacker)
    {
        if (vAttacker.Exists())
            Mode.ShowContribution(vAttacker, iDamage);
    }

    /// <summary>
    /// Shows a player's share of the damage to the boss in the player list. 100 percent stands for all the damage that
    /// one team can do.
    /// </summary>
    internal void ShowShare(long lUnitID, int iDamage, int iBossHP)
    {
        var fTeamHealth = iBossHP * Mode.TeamShareOfBossHealth;
        if (fTeamHealth > 0 && a_vGamePanel.OrNull() is { } vPanel)
            Mode.FindPlayerList(vPanel).OrNull()?.SetContributeLabel(lUnitID, iDamage / fTeamHealth * 100);
    }

    /// <summary>
    /// Counts a run of an adventure for the missions: the attempt, and after a victory the stage and a completed
    /// chapter.
    /// </summary>
    public void ProgressMission(bool bSuccess)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (bSuccess && StageRow is { } vRow)
        {
            // Some missions only count a certain chapter. condition_chapter tells them its number.
            if (IsLastOfChapter(vRow))
                vMissions.AddMissionValue(new() { [chapter_complete] = 1, [condition_chapter] = vRow.a_iChapter });

            vMissions.AddMissionValue(new() { [adv_complete] = 1 });
        }

        vMissions.AddMissionValue(adv_try, 1);

        // AddMissionValue has only collected the values. This adds them to the missions.
        vMissions.ProgressMission();
    }

    private static bool IsLastOfChapter(KQ_StageData vRow)
    {
        if (vRow.a_vNext is { } vNext)
            return vNext.a_iChapter != vRow.a_iChapter;

        return vRow is { a_iChapter: LastChapter, a_iMission: LastMission };
    }

    /// <summary>
    /// Updates the gold on the display every second, because it includes the gold per minute, which sinks while nothing
    /// is gained.
    /// </summary>
    public IEnumerator UpdateGoldLabel()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            a_vGamePanel.OrNull()?.UpdateGoldLabel();
        }
    }
}
