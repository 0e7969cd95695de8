namespace Orvane.Game;

// Leaving a stage in the middle of play, as the players of a field always do.
public partial class KQ_PlayUI
{
    private const int LeastWartimeMinutes = 5;

    private float m_fMissionTimer;

    public void UpdateMissionTimer() => m_fMissionTimer += a_bIsField ? Time.Delta : 0;

    /// <summary>The routine that hands the run's earnings to the service, with the mercenary points that are not saved yet.</summary>
    public IEnumerator SaveEarnings(Callback? onFinish)
    {
        var vPanel = a_vGamePanel.OrNone();
        var vCall = Account.DoAPI_STAGE_RESULT_MISSION(
            KQ_ResMGR.a_inst.a_iCurrentStageID,
            (int)((vPanel?.a_fTimer ?? 0) + 1),
            vPanel?.GetNotSavedExp() ?? 0,
            vPanel?.GetNotSavedGold() ?? 0,
            onFinish);
        return Save();

        IEnumerator Save()
        {
            yield return SetMercenaryPoint(null);
            yield return vCall;
        }
    }

    /// <summary>Counts the minutes on a battlefield towards the missions. False while they are too few, and are kept.</summary>
    public bool AddMissionWartime()
    {
        var iMinutes = (int)(m_fMissionTimer / 60);
        if (iMinutes < LeastWartimeMinutes)
            return false;

        m_fMissionTimer = 0;
        if (a_eStageType == KQ_StageType.battlefield)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.warzone_try, iMinutes);

        return true;
    }
}
