using static Orvane.Game.KQ_MissionType;

namespace Orvane.Game;

/// <summary>
/// The window of missions, of challenges or of attendance; each template has the parts of one. Here is the list.
/// </summary>
public partial class KQ_MissionInfoCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Which of the three the template is: challenge, attend, or any other for the list.</summary>
    public KQ_MissionType m_eMissionType = count;

    public Label? m_vTitle;

    /// <summary>By <see cref="KQ_MissionType"/>.</summary>
    public Toggle?[]? m_vTabList;

    /// <summary>By <see cref="KQ_MissionType"/>: shown while a reward waits there.</summary>
    public SceneObject?[]? m_vTabNewList;

    /// <summary>Lets the keyboard focus go on to those tabs when the open one has no more rewards.</summary>
    public FocusStart? m_vNewTabs;

    /// <summary>The row above the list, of the mission that counts the others.</summary>
    public KQ_MissionCtrl? m_vMission;

    /// <summary>The list below that row, and the list that has the whole window.</summary>
    public ListView? m_vDailyGrid,
        m_vGrid;

    /// <summary>All that could be claimed since the tab was opened.</summary>
    private readonly HashSet<KQ_MissionBase> m_vOffered = [];

    private KQ_MissionType m_eTabType = count;

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>Shows what the game knows at once, and follows what the service then says.</summary>
    public virtual void ResetINFO(KQ_MissionType eType)
    {
        Missions.ProgressMission();
        OnTabSelect(eType);
        Missions.Start(Account.DoAPI_MISSIONS_UPDATE(null));
    }

    public void OnTabSelect(KQ_MissionType eType)
    {
        if (eType == m_eTabType)
            return;

        m_eTabType = eType;
        m_vOffered.Clear();
        m_vTabList.At((int)eType).OrNull()?.Value = true;
        InitScrollView();
        m_vGrid.OrNull()?.Scroll.ResetToStart();
        m_vDailyGrid.OrNull()?.Scroll.ResetToStart();
    }

    public void InitScrollView()
    {
        var vShown = Missions
            .GetMissionBase(m_eTabType)
            .FindAll(vMission =>
                vMission.a_bLinkRewarded
                && KQ_MissionMGR.FitsCharacter(vMission)
                && !(m_eTabType == loop && vMission.a_bRewarded && !m_vOffered.Contains(vMission))
            );
        var vPinned = vShown.Find(vMission =>
            (m_eTabType, vMission.a_vMissionData.a_vProgressCondition?.a_eConditionType)
                is
                    (daily, KQ_MissionConditionType.dailymission_complete)
                    or
                    (weekly, KQ_MissionConditionType.weeklymission_complete)
        );
        m_vMission.OrNull()?.Owner.SetActive(vPinned != null);
        m_vDailyGrid.OrNull()?.Owner.Parent!.SetActive(vPinned != null);
        m_vGrid.OrNull()?.Owner.Parent!.SetActive(vPinned == null);
        if (vPinned != null)
        {
            vShown.Remove(vPinned);
            Fill(m_vMission, vPinned);
        }

        // Whoever claims one reward after the other presses the same place. So the next one comes there, or what he has
        // just claimed stays, and no button that leads away.
        m_vOffered.UnionWith(vShown.Where(vMission => vMission.a_bClaimable));
        if (m_eTabType != loop)
            vShown.Sort(new KQ_SortMISSION());
        var vOrdered = vShown
            .OrderBy(vMission => !vMission.a_bClaimable)
            .ThenBy(vMission => !(vMission.a_bRewarded && m_vOffered.Contains(vMission)));
        (vPinned == null ? m_vGrid : m_vDailyGrid).OrNull()?.Show<KQ_MissionCtrl, KQ_MissionBase>([.. vOrdered], Fill);
        OnTabNew();
    }

    /// <summary>Marks the tabs where a reward waits.</summary>
    public void OnTabNew()
    {
        for (var eType = daily; eType <= loop; eType++)
        {
            var bWaits = Missions.IsCompleteArchive(eType);
            m_vTabNewList.At((int)eType).OrNull()?.SetActive(bWaits);
        }

        m_vNewTabs.OrNull()?.Enabled = !Missions.IsCompleteArchive(m_eTabType);
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddMissions();
        hash.Add(KQ_AccountCtrl.iNewbieElapsedDays);
    }

    public void Redraw()
    {
        if (m_eTabType != count)
            InitScrollView();
        else if (m_eMissionType == challenge)
            DrawChapter();
        else if (m_eMissionType == attend && !m_vCurMissionCtrl.Exists())
            ResetAttendINFO();
    }

    public void OnClaimEnded(bool bPaid)
    {
        if (m_eMissionType == attend && !bPaid)
            Close();
        else if (m_eMissionType == attend)
            ResetAttendINFO();
        else if (m_eMissionType == challenge)
            ResetChallengeINFO();
    }

    /// <summary>For the corner button and Escape.</summary>
    public void OnClose()
    {
        if (OnCheckBackButton())
            Close();
    }

    public void Close() => CurrentScreen?.DestroyUI(Owner);

    private void Fill(KQ_MissionCtrl? vRow, KQ_MissionBase vMission)
    {
        vRow.OrNull()?.SetMissionInfoCtrl(this);
        vRow.OrNull()?.ResetMISSION(vMission);
    }
}
