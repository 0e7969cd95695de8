namespace Orvane.Game;

// The calendar: four weeks, or the one week of a newcomer.
public partial class KQ_MissionInfoCtrl
{
    [AssetName(typeof(SceneObject))]
    private const string DayTemplate = "Prefabs/UI/Common/ui_attend_day";

    [AssetName(typeof(SceneObject))]
    private const string LargeDayTemplate = "Prefabs/UI/Common/ui_attend_day_large";

    private const int NewbieWeek = 7;

    /// <summary>Where the days of the month go, and those of the newcomer's week.</summary>
    public SceneObject? m_vMonth,
        m_vWeek;

    public Label? m_vNewbieDDay;

    /// <summary>Stamps the day, and afterwards closes.</summary>
    public Button? m_vStampButton;

    private readonly List<KQ_MissionCtrl> m_vAttendList = [];

    // The day whose stamp is falling, or whose claim is out.
    private KQ_MissionCtrl? m_vCurMissionCtrl;

    private KQ_MissionCtrl? WaitingDay => m_vAttendList.Find(vDay => vDay.a_vMission!.a_bClaimable);

    public virtual void ResetAttendINFO()
    {
        var bNewbie = Missions.a_eAttendType == KQ_MissionType.newbie_attend;
        var vDays = Missions.GetMissionBase(Missions.a_eAttendType);
        if (m_vAttendList is [var vFirst, ..] && vFirst.Owner.Parent != (bNewbie ? m_vWeek : m_vMonth))
        {
            m_vAttendList.ForEach(vDay => vDay.Owner.DestroyNow());
            m_vAttendList.Clear();
        }

        (bNewbie ? m_vWeek : m_vMonth).OrNull()?.SetActive(true);
        while (
            m_vAttendList.Count < vDays.Count
            && CurrentScreen
                ?.AddItem<KQ_MissionCtrl>(bNewbie ? LargeDayTemplate : DayTemplate, bNewbie ? m_vWeek : m_vMonth)
                .OrNull()
                is { } vNew
        )
        {
            vNew.m_vCompleteBTN.OrNull()
                ?.Get<Tween>()
                .OrNull()
                ?.Finished.Add(new Callback(this, nameof(OnCompleteTweenFinished)));
            m_vAttendList.Add(vNew);
        }

        foreach (var (vRow, vDay) in m_vAttendList.Zip(vDays))
            Fill(vRow, vDay);

        m_vCurMissionCtrl = null;
        var vToday = m_vAttendList.FindLast(vDay => vDay.a_vMission!.a_bComplete);
        m_vAttendList.ForEach(vDay => vDay.EnableTodayIMG(vDay == vToday));
        var iLeft = NewbieWeek - KQ_AccountCtrl.iNewbieElapsedDays;
        ResetFormatKEY(m_vTitle, bNewbie ? "text_key_ui_newbie_attend_check" : "text_key_ui_mission_attend_check");
        ResetFormatKEY(
            m_vNewbieDDay,
            iLeft > 0 ? "text_key_ui_newbie_attend_d_day" : "text_key_ui_newbie_attend_end_event",
            iLeft
        );
        m_vNewbieDDay.OrNull()?.Owner.Parent!.SetActive(bNewbie);
        ResetFormatKEY(
            m_vStampButton.OrNull()?.Caption,
            WaitingDay.Exists() ? "text_key_ui_attend_stamp" : "text_key_ui_close"
        );
    }

    /// <summary>Whether the window may be destroyed now. A day that waits is stamped first.</summary>
    public virtual bool OnCheckBackButton()
    {
        OnCompleteTween();
        return !m_vCurMissionCtrl.Exists();
    }

    public void OnCompleteTween()
    {
        if (!m_vCurMissionCtrl.Exists() && (m_vCurMissionCtrl = WaitingDay).Exists())
            m_vCurMissionCtrl.EnableCompleteBTNTween();
    }

    public void OnCompleteTweenFinished()
    {
        m_vCurMissionCtrl.OrNull()?.ReceiveReward();

        // A claim that has not begun will never end, and the window must not wait for it.
        if (!Missions.a_bClaiming)
            m_vCurMissionCtrl = null;
    }
}
