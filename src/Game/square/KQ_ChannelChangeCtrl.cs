namespace Orvane.Game;

/// <summary>A channel in the list from the room server.</summary>
/// <param name="Team1">Number of players in the first team, or of all players if there are no teams.</param>
/// <param name="Team2">Number of players in the second team. 255 or more if there are no teams.</param>
public sealed record ChannelRecord(int Number, int Team1, int Team2, bool CanEnter);

/// <summary>
/// Popup with the channels of the town or field where the player is. The player selects a channel, and then clicks a
/// button to go there.
/// </summary>
public class KQ_ChannelChangeCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public ListView m_vList = null!;

    /// <summary>Button that changes the channel. Enabled if another channel than the current one is selected.</summary>
    [Needed]
    public Button m_vMoveButton = null!;

    private readonly List<ChannelRecord> m_vChannels = [];
    private int m_iCurrentChannelID = -1;

    // Index of the selected channel.
    private int m_iSelected = -1;

    /// <summary>Shows the channels that the room server has sent, and selects the current one.</summary>
    public void ResetChannelCtrl(CS_GAMEROOMLIST_ACK vRecord, int iCurrentChannel)
    {
        m_iCurrentChannelID = iCurrentChannel;
        m_vChannels.Clear();

        // The message has a list for each value. The shortest one counts, in case a list is incomplete.
        var vRows = vRecord.lstGroup.Zip(vRecord.lstCanEnter).Zip(vRecord.lstTeam1, vRecord.lstTeam2);
        foreach (var ((iNumber, bCanEnter), iTeam1, iTeam2) in vRows)
            AddITEM(iNumber, iTeam1, iTeam2, bCanEnter);

        m_iSelected = m_vChannels.FindIndex(vChannel => vChannel.Number == iCurrentChannel);
        UpdateList();
        m_vList.ScrollIntoView(Math.Max(0, m_iSelected));
    }

    /// <summary>
    /// Adds nothing, because the list is loaded each time that the popup opens. Only a change of the language redraws
    /// it.
    /// </summary>
    public void AddShownValues(ref StateHash hash) { }

    public void Redraw() => UpdateList();

    /// <summary>Selects the channel of a row.</summary>
    public void OnSelectITEM(KQ_ChannelItemCtrl? vRow)
    {
        if (!vRow.Exists())
            return;

        m_iSelected = m_vChannels.FindIndex(vChannel => vChannel.Number == vRow.a_iChannelNumber);
        UpdateList();
    }

    /// <summary>
    /// Goes to the selected channel. In the battlefield, the player has to wait a few seconds first, because they leave
    /// their team.
    /// </summary>
    public void OnChangeChannel()
    {
        var vChannel = m_vChannels.ElementAtOrDefault(m_iSelected);
        if (vChannel == null || vChannel.Number == m_iCurrentChannelID)
            return;

        // For a full channel, the room server refuses at once.
        if (KQ_UIBase.CurrentMode is BattlefieldMode && vChannel.CanEnter)
            AddWaitingUI(vChannel);
        else
            RequestMove(vChannel.Number);
    }

    public void OnDestroyCTRL() => KQ_UIBase.a_vCurrentUI.OrNull()?.CloseChannelPopup();

    /// <summary>Asks the room server to move the player to another channel.</summary>
    private void RequestMove(int iChannel)
    {
        const int iTown = 0;

        // In the town, the current stage can be one that the game has just suggested to the player.
        var bIsInTown = KQ_UIBase.a_vCurrentUI is KQ_SquareUI;
        var iStage = bIsInTown ? iTown : KQ_ResMGR.a_inst.a_iCurrentStageID;
        var vSession = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);
        vSession?.SendCS_CHANGEGROUP_REQ(iChannel, iStage, lTargetID: 0);
    }

    /// <summary>Opens a popup with a countdown, at whose end the player moves.</summary>
    private void AddWaitingUI(ChannelRecord vChannel)
    {
        var onCountdownEnd = CreateEventDelegate(this, nameof(RequestMove), vChannel.Number);
        var vPopup = KQ_UIBase.a_vCurrentUI.OrNull()?.CreateWaitingPopup();
        vPopup.OrNull()?.ResetData("text_key_ui_format_channel_waitting", [onCountdownEnd]);
    }

    private void AddITEM(int iChannel, int iTeam1, int iTeam2, bool bCanEnter) =>
        m_vChannels.Add(new(iChannel, iTeam1, iTeam2, bCanEnter));

    /// <summary>
    /// Shows the channels, and enables the button if another channel than the current one is selected. Whether that one
    /// is full is only checked after a click on the button.
    /// </summary>
    private void UpdateList()
    {
        var vSelected = m_vChannels.ElementAtOrDefault(m_iSelected);
        m_vMoveButton.Usable = vSelected != null && vSelected.Number != m_iCurrentChannelID;

        // Refresh fills the rows again without scrolling. It can't add or remove rows.
        var bHasRowForEach = m_vList.Count == m_vChannels.Count && m_vList.Count > 0;
        if (bHasRowForEach)
            m_vList.Refresh();
        else
            m_vList.Show<KQ_ChannelItemCtrl>(m_vChannels.Count, FillRow);
    }

    private void FillRow(KQ_ChannelItemCtrl vRow, int iIndex)
    {
        vRow.ResetITEM(m_vChannels[iIndex], m_iCurrentChannelID, this);
        vRow.DoSelectITEM(iIndex == m_iSelected);
    }
}

/// <summary>Row for a channel.</summary>
public class KQ_ChannelItemCtrl : KQ_SimpleComp
{
    /// <summary>Number of the channel, and how many players are in it.</summary>
    [Needed]
    public Label m_vLabel = null!;

    /// <summary>Mark for the channel in which the player is.</summary>
    [Needed]
    public SceneObject m_vHere = null!;

    /// <summary>Says that the channel is full. Its text is red then.</summary>
    [Needed]
    public SceneObject m_vFull = null!;

    private KQ_ChannelChangeCtrl? m_vWindow;

    public int a_iChannelNumber { get; private set; } = -1;

    public void ResetITEM(ChannelRecord vChannel, int iCurrentChannelID, KQ_ChannelChangeCtrl vWindow)
    {
        a_iChannelNumber = vChannel.Number;
        m_vWindow = vWindow;
        var bIsCurrent = vChannel.Number == iCurrentChannelID;
        m_vHere.SetActive(bIsCurrent);
        m_vFull.SetActive(!vChannel.CanEnter && !bIsCurrent);
        ResetChannelINFO(vChannel);
    }

    public void OnSelectITEM() => m_vWindow.OrNull()?.OnSelectITEM(this);

    public void DoSelectITEM(bool bSelect) => Owner.Get<Button>().OrNull()?.Chosen = bSelect;

    private void ResetChannelINFO(ChannelRecord vChannel)
    {
        var iNumber = KQ_TopMenuCtrl.ChannelNumber(vChannel.Number);
        var strName = Localization.Format("text_key_ui_world_local_format", iNumber);
        var bHasTeams = vChannel.Team2 < byte.MaxValue;
        var strPlayers = bHasTeams ? $"{vChannel.Team1}:{vChannel.Team2}" : $"{vChannel.Team1}";
        var strText = $"{strName} ({strPlayers})";
        m_vLabel.Text = vChannel.CanEnter ? strText : $"[FF0000FF]{strText}[-]";
    }
}
