using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>
/// Window with missions. There are three templates: the lists of missions, the challenges, and the attendance calendar.
/// Each has only the parts that it needs. This file contains the lists.
/// </summary>
public partial class KQ_MissionInfoCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>
    /// Says which template this is: <c>challenge</c>, <c>attend</c>, or any other value for the lists.
    /// </summary>
    public KQ_MissionType m_eMissionType = count;

    public Label? m_vTitle;

    /// <summary>Tabs of the lists. The index is a <see cref="KQ_MissionType"/>.</summary>
    public Toggle?[]? m_vTabList;

    /// <summary>Marks of the tabs, in the same order. Shown while a reward can be claimed there.</summary>
    public SceneObject?[]? m_vTabNewList;

    /// <summary>
    /// Lets the keyboard focus start on a tab with a reward. Disabled while the selected tab has one itself.
    /// </summary>
    public FocusStart? m_vRewardTabs;

    /// <summary>Row above the list, for the mission that counts how many others are finished.</summary>
    public KQ_MissionCtrl? m_vMission;

    /// <summary>List below <see cref="m_vMission"/>.</summary>
    public ListView? m_vDailyGrid;

    /// <summary>List that fills the window if there is no such row.</summary>
    public ListView? m_vGrid;

    private KQ_MissionType m_eTabType = count;

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>
    /// Opens a tab. It shows the progress that this client knows, and is updated when the service has replied.
    /// </summary>
    public virtual void ResetINFO(KQ_MissionType eType)
    {
        Missions.ProgressMission();
        OnTabSelect(eType);
        Missions.Start(Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
    }

    /// <summary>Selects a tab and scrolls to its start.</summary>
    public void OnTabSelect(KQ_MissionType eType)
    {
        if (eType == m_eTabType)
            return;

        m_eTabType = eType;
        m_vTabList.At((int)eType).OrNull()?.Value = true;
        InitScrollView();
        ScrollToStart();

        var bHasRewardToClaim = Missions.IsCompleteArchive(eType);
        if (bHasRewardToClaim)
            MoveFocusToNextReward();
    }

    private void ScrollToStart()
    {
        m_vGrid.OrNull()?.Scroll.ResetToStart();
        m_vDailyGrid.OrNull()?.Scroll.ResetToStart();
    }

    /// <summary>
    /// Lists the missions of the selected tab, also again after each claim. Some tabs have a mission that counts the
    /// others, which is shown above the list.
    /// </summary>
    public void InitScrollView()
    {
        var vShown = Missions.GetMissionBase(m_eTabType).FindAll(IsListed);
        var vCounter = vShown.Find(CountsFinishedMissions);
        ShowCounter(vCounter);
        if (vCounter != null)
            vShown.Remove(vCounter);

        // Achievements, the missions of the type "loop", keep the order of the table.
        if (m_eTabType != loop)
            vShown.Sort(new KQ_SortMISSION());

        // Below the counter, there is only room for a shorter list.
        var vList = vCounter != null ? m_vDailyGrid : m_vGrid;
        vList.OrNull()?.Show<KQ_MissionCtrl, KQ_MissionBase>(vShown, Fill);

        // Update the marks of the tabs. The last reward of this tab may have been claimed.
        OnTabNew();
    }

    /// <param name="vCounter">The mission that counts the others, or null if the tab has none.</param>
    private void ShowCounter(KQ_MissionBase? vCounter)
    {
        var bHasCounter = vCounter != null;
        m_vMission.OrNull()?.Owner.SetActive(bHasCounter);
        m_vDailyGrid.OrNull()?.Owner.Parent!.SetActive(bHasCounter);
        m_vGrid.OrNull()?.Owner.Parent!.SetActive(!bHasCounter);
        if (vCounter != null)
            Fill(m_vMission, vCounter);
    }

    /// <summary>
    /// Marks the tabs in which a reward can be claimed. The keyboard focus starts on such a tab if the selected tab has
    /// no reward.
    /// </summary>
    public void OnTabNew()
    {
        for (var eType = daily; eType <= loop; eType++)
        {
            var bHasReward = Missions.IsCompleteArchive(eType);
            m_vTabNewList.At((int)eType).OrNull()?.SetActive(bHasReward);
        }

        m_vRewardTabs.OrNull()?.Enabled = !Missions.IsCompleteArchive(m_eTabType);
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddMissions();
        hash.Add(KQ_AccountCtrl.iNewbieElapsedDays);
    }

    public void Redraw()
    {
        var bIsList = m_eTabType != count;
        var bIsCalendar = m_eMissionType == attend;
        if (bIsList)
            InitScrollView();
        else if (m_eMissionType == challenge)
            ShowSelectedChapter();
        else if (bIsCalendar && !m_vClaimedDay.Exists())
            ResetAttendINFO();
    }

    /// <summary>
    /// Updates the window after a claim. If that has failed, the calendar closes, because leaving it would only try to
    /// claim again.
    /// </summary>
    public void OnClaimEnded(bool bPaid)
    {
        if (m_eMissionType == attend)
        {
            if (bPaid)
                ResetAttendINFO();
            else
                Close();
            return;
        }

        if (m_eMissionType == challenge)
            ResetChallengeINFO();
        else
            InitScrollView();
        ScrollToStart();
        MoveFocusToNextReward();
    }

    /// <summary>Runs when the player clicks the button in the corner or presses Escape.</summary>
    public void OnClose()
    {
        if (OnCheckBackButton())
            Close();
    }

    public void Close() => CurrentScreen?.DestroyUI(Owner);

    /// <summary>
    /// Moves the keyboard focus to the next reward that can be claimed. If the open tab has none, moves the focus to a
    /// tab that has one. If there is no reward at all, moves the focus to the open tab or to the next challenge.
    /// </summary>
    public void MoveFocusToNextReward()
    {
        // The calendar has no buttons for single rewards.
        if (m_eMissionType == attend)
            return;

        var vOpenTab = m_vTabList.At((int)m_eTabType).OrNull()?.Owner;
        var vNext = FindRewardButton() ?? FindTabWithReward() ?? vOpenTab ?? FindChallengeButton();
        if (vNext != null)
            FocusOrder.MoveFocusTo(vNext);
    }

    private SceneObject? FindRewardButton() =>
        Owner
            .FindAll<KQ_MissionCtrl>()
            .Select(vRow => vRow.m_vReceiveBTN.OrNull())
            .FirstOrDefault(vButton => vButton is { ActiveInTree: true });

    private SceneObject? FindTabWithReward()
    {
        var vMark = m_vTabNewList?.FirstOrDefault(vTabMark => vTabMark.OrNull() is { Active: true });
        return vMark?.FindAbove<Toggle>()?.Owner;
    }

    /// <summary>Finds the first button that leads to a challenge.</summary>
    private SceneObject? FindChallengeButton() =>
        Owner
            .FindAll<KQ_MissionCtrl>()
            .Select(vRow => vRow.m_vMoveBTN.OrNull())
            .FirstOrDefault(vButton => vButton is { Usable: true, IsShown: true })
            ?.Owner;

    private void Fill(KQ_MissionCtrl? vRow, KQ_MissionBase vMission)
    {
        vRow.OrNull()?.SetMissionInfoCtrl(this);
        vRow.OrNull()?.ResetMISSION(vMission);
    }

    /// <summary>Returns whether the selected tab lists a mission. Claimed achievements are hidden.</summary>
    private bool IsListed(KQ_MissionBase vMission)
    {
        var bIsClaimedAchievement = m_eTabType == loop && vMission.a_bRewarded;
        return !bIsClaimedAchievement && vMission.a_bLinkRewarded && KQ_MissionMGR.FitsCharacter(vMission);
    }

    /// <summary>Returns whether a mission counts how many others of the selected tab are finished.</summary>
    private bool CountsFinishedMissions(KQ_MissionBase vMission)
    {
        var eCondition = vMission.a_vMissionData.a_vProgressCondition?.a_eConditionType;
        return m_eTabType switch
        {
            daily => eCondition == KQ_MissionConditionType.dailymission_complete,
            weekly => eCondition == KQ_MissionConditionType.weeklymission_complete,
            _ => false,
        };
    }
}
