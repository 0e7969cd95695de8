namespace Orvane.Game;

// The server list, and the choice of a server.
public partial class KQ_LoginUI
{
    [AssetName(typeof(SceneObject))]
    private const string ServerRow = "Prefabs/UI/Common/ui_server_item";

    /// <summary>Value of <see cref="SelectedServerID"/> while no server is selected.</summary>
    private const int NoServer = 0;

    /// <summary>The background of the server list.</summary>
    public Sprite? m_vServerBackIMG;

    /// <summary>The parent of the selected server and of the button that enters it.</summary>
    public SceneObject? m_vServerListObj;

    /// <summary>The drop-down list with all servers.</summary>
    public Panel? m_vServerPanel;

    /// <summary>The background of the drop-down list.</summary>
    public SceneObject? m_vServerPanelBG;

    /// <summary>The parent of the rows in the drop-down list.</summary>
    public Grid? m_vServerGrid;

    /// <summary>Shows the selected server.</summary>
    public KQ_ServerItemCtrl? m_vSelectCtrl;

    private readonly OrderedDictionary<int, KQ_ServerItem> m_dicServerItems = [];
    private readonly List<KQ_ServerItemCtrl> m_vServerRows = [];

    // True while the drop-down list is open.
    private bool m_bToggle;

    /// <summary>Id of the selected server, or <see cref="NoServer"/>. It is saved on this device.</summary>
    private static int SelectedServerID
    {
        get => KQ_ResMGR.a_inst.a_iWorldServerID;
        set => KQ_ResMGR.a_inst.a_iWorldServerID = value;
    }

    /// <summary>Loads the server list. Runs when the player has signed in.</summary>
    public void OnFinishFireBaseLogin()
    {
        ShowProgressLabel(m_strLoadServerKEY, bShow: true);

        // The three values are replaced by the reply, the error flag and the error text.
        var onFinish = CreateEventDelegate(this, nameof(OnFinishServerList), null, false, null)!;
        KQ_APICtrl.Exec(
            KQ_API.kq_server_list,
            onFinish,
            Uri.EscapeDataString(Account.a_strAccountID),
            (byte)Account.a_eAccountType
        );
    }

    /// <summary>Reads the server list, and selects a server for the player.</summary>
    public void OnFinishServerList(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        ShowProgressLabel(strKEY: null, bShow: false);
        var bIsAccepted =
            KQ_AccountCtrl.IsValidReply(vRESULT, bERROR) && KQ_AccountCtrl.GetResultCode(vRESULT, iDefault: 0) == 0;
        var vServers = bIsAccepted ? vRESULT!.Rows("table1") : [];
        if (vServers.Count == 0)
        {
            OfferRetry(nameof(OnFinishFireBaseLogin));
            return;
        }

        ReadServers(vServers);
        if (SelectedServerID == NoServer)
            SelectServerOfAccount();

        var bHadServer = SelectedServerID != NoServer;
        var bIsServerListed = m_dicServerItems.ContainsKey(SelectedServerID);
        if (!bIsServerListed)
            SelectedServerID = PickRandomServer();

        // Players whose server is gone have to begin again on another one, so they see the list in any case.
        var bIsServerGone = bHadServer && !bIsServerListed;
        ShowListOrEnter(bMustShowList: bIsServerGone || m_dicServerItems.Count > 1);
    }

    /// <summary>Shows the server list, or enters the selected server at once.</summary>
    private void ShowListOrEnter(bool bMustShowList)
    {
        if (SelectedServerID == NoServer)
        {
            OfferRetry(nameof(OnFinishFireBaseLogin));
            return;
        }

        // The server can be closed, if it was selected the last time. Then it tells the player so itself.
        KQ_APICtrl.SetURL(m_dicServerItems[SelectedServerID].a_strURL);
        if (bMustShowList)
        {
            EnableServerList();
            OnSelectServer(SelectedServerID);
        }
        else
        {
            OnEnterServer();
        }
    }

    public void OnSelectServer(int iID) => OnSelectServer(m_vServerRows.Find(vRow => vRow.a_vItem?.a_iID == iID));

    /// <summary>
    /// Selects the server of a row, and closes the drop-down list. Does nothing if the server is closed.
    /// </summary>
    public void OnSelectServer(KQ_ServerItemCtrl? vCtrl)
    {
        if (vCtrl.OrNull()?.a_vItem is not { IsClosed: false } vItem)
            return;

        foreach (var vRow in m_vServerRows)
            vRow.EnableSelectSet(vRow == vCtrl);

        m_vSelectCtrl.OrNull()?.ResetITEM(vItem);
        SelectedServerID = vItem.a_iID;
        KQ_APICtrl.SetURL(vItem.a_strURL);
        EnableList(false);
    }

    public void OnClickSelectCtrl() => EnableList(!m_bToggle);

    /// <summary>Opens or closes the drop-down list.</summary>
    public void EnableList(bool bEnable)
    {
        m_bToggle = bEnable;
        EnableServerGrid(bEnable);
        m_vServerPanelBG.OrNull()?.SetActive(bEnable);
    }

    /// <summary>Continues the login on the selected server.</summary>
    public void OnEnterServer()
    {
        DisableServerList();

        // Remember the selected server. The version of the installed content stays the same.
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        CheckAppVER();
    }

    private void ReadServers(IEnumerable<JsonNode> vRows)
    {
        m_dicServerItems.Clear();
        foreach (var vRow in vRows)
        {
            var vItem = new KQ_ServerItem();
            vItem.FromJSON(vRow);
            if (vItem.a_iID != 0)
                m_dicServerItems.TryAdd(vItem.a_iID, vItem);
        }
    }

    /// <summary>Selects the first server on which the account has a nickname, if there is one.</summary>
    private void SelectServerOfAccount()
    {
        var vServer = m_dicServerItems.Values.FirstOrDefault(vItem => vItem.a_bHasNick);
        if (vServer != null)
            SelectedServerID = vServer.a_iID;
    }

    /// <summary>
    /// Returns the id of a random server. The service sends more new players to some servers than to others. Returns
    /// <see cref="NoServer"/> if no server accepts any.
    /// </summary>
    private int PickRandomServer()
    {
        int[] iWeights = [.. m_dicServerItems.Values.Select(vItem => vItem.Weight)];
        var iPicked = KQ_Util.Pick(iWeights, iCount: 1);
        return iPicked == null ? NoServer : m_dicServerItems.GetAt(iPicked[0]).Key;
    }

    private void EnableServerGrid(bool bEnable) => m_vServerPanel.OrNull()?.Owner.SetActive(bEnable);

    private void DisableServerList() => ShowServerList(false);

    private void EnableServerList()
    {
        ShowServerList(true);
        ResetSelectCtrl();
        ResetServerGrid();
    }

    private void ResetSelectCtrl() =>
        m_vSelectCtrl.OrNull()?.ResetITEM(m_dicServerItems.GetValueOrDefault(SelectedServerID));

    private void ShowServerList(bool bShow)
    {
        m_bEnableBackButton = bShow;
        m_vServerBackIMG.OrNull()?.Owner.SetActive(bShow);
        m_vServerListObj.OrNull()?.SetActive(bShow);
        EnableList(false);
    }

    /// <summary>Fills the drop-down list with a row for each server.</summary>
    private void ResetServerGrid()
    {
        m_vServerRows.Clear();
        DestroyGridChild(m_vServerGrid);
        foreach (var vItem in m_dicServerItems.Values)
        {
            var vObject = AddDynamicUI(ServerRow, m_vServerGrid.OrNull()?.Owner);
            if (vObject.OrNull()?.Get<KQ_ServerItemCtrl>().OrNull() is not { } vRow)
                continue;

            vRow.ResetITEM(vItem);
            vRow.EnableSelectSet(vItem.a_iID == SelectedServerID);
            m_vServerRows.Add(vRow);
        }

        m_vServerGrid.OrNull()?.RepositionNow();
    }
}
