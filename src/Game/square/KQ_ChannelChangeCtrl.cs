namespace Orvane.Game;

/// <summary>One channel as the room server lists it.</summary>
/// <param name="Team2">255 or more where there are no sides, and the first count is that of all players.</param>
public sealed record ChannelRecord(int Number, int Team1, int Team2, bool CanEnter);

/// <summary>
/// The channels of the place where the player is. A row's click chooses one, and the button moves there.
/// </summary>
public class KQ_ChannelChangeCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>The channels.</summary>
    [Needed]
    public ListView m_vList = null!;

    /// <summary>Can be pressed once another channel than the player's is chosen.</summary>
    [Needed]
    public Button m_vMoveButton = null!;

    private readonly List<ChannelRecord> m_vChannels = [];
    private int m_iCurrentChannelID = -1;
    private int m_iSelected = -1;

    public void ResetChannelCtrl(CS_GAMEROOMLIST_ACK vRecord, int iCurrentGroupID)
    {
        m_iCurrentChannelID = iCurrentGroupID;
        m_vChannels.Clear();
        var vWhole = vRecord.lstGroup.Zip(vRecord.lstCanEnter).Zip(vRecord.lstTeam1, vRecord.lstTeam2);
        foreach (var ((iNumber, bCanEnter), iTeam1, iTeam2) in vWhole)
            AddITEM(iNumber, iTeam1, iTeam2, bCanEnter);

        m_iSelected = m_vChannels.FindIndex(vChannel => vChannel.Number == iCurrentGroupID);
        UpdateList();
        m_vList.ScrollIntoView(Math.Max(0, m_iSelected));
    }

    /// <summary>
    /// Who comes and goes is asked for with each opening; of itself the list changes only its language.
    /// </summary>
    public void AddShownValues(ref StateHash hash) { }

    public void Redraw() => UpdateList();

    public void OnSelectITEM(KQ_ChannelItemCtrl? vRow)
    {
        if (vRow.Exists())
        {
            m_iSelected = m_vChannels.FindIndex(vChannel => vChannel.Number == vRow.a_iChannelNumber);
            UpdateList();
        }
    }

    /// <summary>One's side in a battle is not left at a stroke, and not for a channel that is full.</summary>
    public void OnChangeChannel()
    {
        if (m_vChannels.ElementAtOrDefault(m_iSelected) is not { } vChannel || vChannel.Number == m_iCurrentChannelID)
            return;

        if (KQ_UIBase.CurrentMode is BattlefieldMode)
            AddWaitingUI(vChannel);
        else
            RequestMove(vChannel.Number);
    }

    public void OnDestroyCTRL() => KQ_UIBase.a_vCurrentUI.OrNull()?.CloseChannelPopup();

    // The town counts as stage 0 also while a stage has been suggested in it.
    private void RequestMove(int iChannel) =>
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_CHANGEGROUP_REQ(
                iChannel,
                KQ_UIBase.a_vCurrentUI is KQ_SquareUI ? 0 : KQ_ResMGR.a_inst.a_iCurrentStageID,
                0
            );

    private void AddWaitingUI(ChannelRecord vChannel)
    {
        if (vChannel.CanEnter)
        {
            KQ_UIBase
                .a_vCurrentUI.OrNull()
                ?.CreateWaitingPopup()
                .OrNull()
                ?.ResetData(
                    "text_key_ui_format_channel_waitting",
                    [CreateEventDelegate(this, nameof(RequestMove), vChannel.Number)]
                );
        }
    }

    private void AddITEM(int iChannel, int iTeam1, int iTeam2, bool bCanEnter) =>
        m_vChannels.Add(new(iChannel, iTeam1, iTeam2, bCanEnter));

    private void UpdateList()
    {
        m_vMoveButton.Usable =
            m_vChannels.ElementAtOrDefault(m_iSelected) is { } vChosen && vChosen.Number != m_iCurrentChannelID;
        if (m_vList.Count == m_vChannels.Count && m_vList.Count > 0)
        {
            m_vList.Refresh();
            return;
        }

        m_vList.Show(m_vChannels.Count, (KQ_ChannelItemCtrl vRow, int iIndex) =>
        {
            vRow.ResetITEM(m_vChannels[iIndex], m_iCurrentChannelID, this);
            vRow.DoSelectITEM(iIndex == m_iSelected);
        });
    }
}

/// <summary>One row of that list.</summary>
public class KQ_ChannelItemCtrl : KQ_SimpleComp
{
    /// <summary>The channel's number and how many are in it.</summary>
    [Needed]
    public Label m_vLabel = null!;

    /// <summary>Marks the channel that the player is in.</summary>
    [Needed]
    public SceneObject m_vHere = null!;

    /// <summary>Says why a channel is red.</summary>
    [Needed]
    public SceneObject m_vFull = null!;

    private KQ_ChannelChangeCtrl? m_vWindow;

    public int a_iChannelNumber { get; private set; } = -1;

    public void ResetITEM(ChannelRecord vChannel, int iCurrentChannelID, KQ_ChannelChangeCtrl vWindow)
    {
        (a_iChannelNumber, m_vWindow) = (vChannel.Number, vWindow);
        m_vHere.SetActive(vChannel.Number == iCurrentChannelID);
        m_vFull.SetActive(!vChannel.CanEnter && !m_vHere.Active);
        ResetChannelINFO(vChannel);
    }

    public void OnSelectITEM() => m_vWindow.OrNull()?.OnSelectITEM(this);

    public void DoSelectITEM(bool bSelect) => Owner.Get<Button>().OrNull()?.Chosen = bSelect;

    private void ResetChannelINFO(ChannelRecord vChannel)
    {
        var strName = Localization.Format(
            "text_key_ui_world_local_format",
            KQ_TopMenuCtrl.ChannelNumber(vChannel.Number)
        );
        var strText =
            vChannel.Team2 < byte.MaxValue
                ? $"{strName} ({vChannel.Team1}:{vChannel.Team2})"
                : $"{strName} ({vChannel.Team1})";
        m_vLabel.Text = vChannel.CanEnter ? strText : $"[FF0000FF]{strText}[-]";
    }
}
