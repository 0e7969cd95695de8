namespace Orvane.Game;

// The attendance calendar. It has four weeks, or one week for new players.
public partial class KQ_MissionInfoCtrl
{
    [AssetName(typeof(SceneObject))]
    private const string DayTemplate = "Prefabs/UI/Common/ui_attend_day";

    [AssetName(typeof(SceneObject))]
    private const string LargeDayTemplate = "Prefabs/UI/Common/ui_attend_day_large";

    // Number of days in the calendar for new players.
    private const int NewbieDays = 7;

    /// <summary>Parent of the days in the calendar with four weeks.</summary>
    public SceneObject? m_vMonth;

    /// <summary>Parent of the days in the calendar for new players.</summary>
    public SceneObject? m_vWeek;

    /// <summary>Number of days that the calendar for new players is still open.</summary>
    public Label? m_vNewbieDDay;

    /// <summary>Button that claims today's reward. Afterwards, it closes the window.</summary>
    public Button? m_vStampButton;

    private readonly List<KQ_MissionCtrl> m_vAttendList = [];

    // The day whose reward is being claimed, from the start of the stamp's animation on.
    private KQ_MissionCtrl? m_vClaimedDay;

    private KQ_MissionCtrl? ClaimableDay => m_vAttendList.Find(vDay => vDay.a_vMission!.a_bClaimable);

    /// <summary>Shows all days of the calendar.</summary>
    public virtual void ResetAttendINFO()
    {
        var bNewbie = KQ_AccountCtrl.IsNewbie;
        var vDays = Missions.GetMissionBase(KQ_MissionMGR.a_eAttendType);
        CreateDays(bNewbie, vDays.Count);
        foreach (var (vRow, vDay) in m_vAttendList.Zip(vDays))
            Fill(vRow, vDay);

        // The last claim has ended. As long as this field is set, no other day can be claimed.
        m_vClaimedDay = null;

        // At most one row is completed each day. So the last complete row is today.
        var vToday = m_vAttendList.FindLast(vRow => vRow.a_vMission!.a_bComplete);
        foreach (var vRow in m_vAttendList)
            vRow.EnableTodayIMG(vRow == vToday);

        ResetFormatKEY(m_vTitle, bNewbie ? "text_key_ui_newbie_attend_check" : "text_key_ui_mission_attend_check");
        ShowDaysLeft(bNewbie);
        ResetFormatKEY(
            m_vStampButton.OrNull()?.Caption,
            ClaimableDay.Exists() ? "text_key_ui_attend_stamp" : "text_key_ui_close"
        );
    }

    /// <summary>
    /// Returns true if the window can be closed now. If there is a reward for today, it is claimed first, and the
    /// window stays. With a full bag, the reward waits.
    /// </summary>
    public virtual bool OnCheckBackButton()
    {
        if (ClaimableDay.Exists() && Account.IsFullInventory(KQ_AccountCtrl.STEP.API_MISSION_GETREWARD))
        {
            Account.PopupFullInventory();
            return true;
        }

        OnCompleteTween();
        return !m_vClaimedDay.Exists();
    }

    /// <summary>
    /// Starts to claim today's reward with the animation of the stamp, unless that is running already.
    /// </summary>
    public void OnCompleteTween()
    {
        if (m_vClaimedDay.Exists())
            return;

        m_vClaimedDay = ClaimableDay;
        m_vClaimedDay.OrNull()?.EnableCompleteBTNTween();
    }

    /// <summary>Claims today's reward when the animation of the stamp has ended.</summary>
    public void OnCompleteTweenFinished()
    {
        m_vClaimedDay.OrNull()?.ReceiveReward();

        // If the claim could not start, nothing would reset this, and the window could never be closed.
        if (!Missions.a_bClaiming)
            m_vClaimedDay = null;
    }

    /// <summary>
    /// Creates the rows for the days. New players first have a calendar of a week, and then one of a month like all
    /// others. Removes the rows of the week when the month begins.
    /// </summary>
    private void CreateDays(bool bNewbie, int iCount)
    {
        var vParent = bNewbie ? m_vWeek : m_vMonth;
        var bShowsOtherCalendar = m_vAttendList.Count > 0 && m_vAttendList[0].Owner.Parent != vParent;
        if (bShowsOtherCalendar)
        {
            foreach (var vDay in m_vAttendList)
                vDay.Owner.DestroyNow();
            m_vAttendList.Clear();
        }

        vParent.OrNull()?.SetActive(true);
        while (m_vAttendList.Count < iCount)
        {
            var vDay = CurrentScreen?.AddItem<KQ_MissionCtrl>(bNewbie ? LargeDayTemplate : DayTemplate, vParent);
            if (!vDay.Exists())
                return;

            var vStamp = vDay.m_vCompleteBTN.OrNull()?.Get<Tween>();
            vStamp.OrNull()?.Finished.Add(new Callback(this, nameof(OnCompleteTweenFinished)));
            m_vAttendList.Add(vDay);
        }
    }

    /// <summary>Shows how many days the calendar for new players is still open.</summary>
    private void ShowDaysLeft(bool bNewbie)
    {
        var iDaysLeft = NewbieDays - KQ_AccountCtrl.iNewbieElapsedDays;
        var strKEY = iDaysLeft > 0 ? "text_key_ui_newbie_attend_d_day" : "text_key_ui_newbie_attend_end_event";
        ResetFormatKEY(m_vNewbieDDay, strKEY, iDaysLeft);
        m_vNewbieDDay.OrNull()?.Owner.Parent!.SetActive(bNewbie);
    }
}
