namespace Orvane.Game;

/// <summary>What the town asks of the panel of the next challenge, which stays abstract until it is built.</summary>
public abstract class KQ_SimpleChallengeCtrl : KQ_SimpleComp
{
    public abstract void ResetItem(KQ_MissionBase vMission, bool bTouch, bool bComplete);
}

public partial class KQ_MissionMGR
{
    /// <summary>Nothing is due while there is no window to collect it in.</summary>
    public bool CheckAttendReward() => !typeof(KQ_MissionInfoCtrl).IsAbstract
        && GetMissionBase(KQ_AccountCtrl.IsNewbie ? KQ_MissionType.newbie_attend : KQ_MissionType.attend)
            ?.Exists(vMission => vMission is { a_bComplete: true, a_bRewarded: false }) == true;
}
