namespace Orvane.Game;

// Leaving a stage in the middle of play, as the players of a field always do.
public partial class KQ_PlayUI
{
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
}
