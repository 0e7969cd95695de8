namespace Orvane.Game;

// The choice of a server.
public partial class KQ_LoginUI
{
    [AssetName(typeof(SceneObject))]
    private const string ServerRow = "Prefabs/UI/Common/ui_server_item";

    /// <summary>Lies behind the server list.</summary>
    public Sprite? m_vServerBackIMG;

    /// <summary>Holds the chosen server and the button that enters it.</summary>
    public SceneObject? m_vServerListObj;

    /// <summary>The drop-down with all servers.</summary>
    public Panel? m_vServerPanel;

    /// <summary>Lies behind the drop-down.</summary>
    public SceneObject? m_vServerPanelBG;

    /// <summary>Takes the rows of the drop-down.</summary>
    public Grid? m_vServerGrid;

    /// <summary>Shows the chosen server.</summary>
    public KQ_ServerItemCtrl? m_vSelectCtrl;

    private readonly OrderedDictionary<int, KQ_ServerItem> m_dicServerItems = [];
    private readonly List<KQ_ServerItemCtrl> m_vServerRows = [];
    private bool m_bToggle;

    private static int ChosenID
    {
        get => KQ_ResMGR.a_inst.a_iWorldServerID;
        set => KQ_ResMGR.a_inst.a_iWorldServerID = value;
    }

    public void OnFinishFireBaseLogin()
    {
        ShowProgressLabel(m_strLoadServerKEY, true);
        var onFinish = CreateEventDelegate(this, nameof(OnFinishServerList), null, false, null)!;
        KQ_APICtrl.Exec(
            KQ_API.kq_server_list,
            onFinish,
            Uri.EscapeDataString(Account.a_strAccountID),
            (byte)Account.a_eAccountType
        );
    }

    public void OnFinishServerList(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        ShowProgressLabel(null, false);
        if (
            !KQ_AccountCtrl.IsValidReply(vRESULT, bERROR)
            || KQ_AccountCtrl.GetResultCode(vRESULT, 0) != 0
            || vRESULT.Rows("table1").Count == 0
        )
        {
            OfferRetry(nameof(OnFinishFireBaseLogin));
            return;
        }

        ReadServers(vRESULT.Rows("table1"));
        var bReset = ChosenID != 0 && !m_dicServerItems.ContainsKey(ChosenID);
        if (bReset || ChosenID == 0)
            ChosenID = DrawServer();

        if (ChosenID == 0)
        {
            OfferRetry(nameof(OnFinishFireBaseLogin));
        }
        else if (m_dicServerItems.Values.All(vItem => vItem.IsClosed))
        {
            OfferRetry(nameof(OnFinishFireBaseLogin), "text_key_error_closed");
        }
        else if (bReset || m_dicServerItems.Count > 1)
        {
            EnableServerList();
            OnSelectServer(ChosenID);
        }
        else
        {
            KQ_APICtrl.SetURL(m_dicServerItems[ChosenID].a_strURL);
            OnEnterServer();
        }
    }

    public void OnSelectServer(int iID) => OnSelectServer(m_vServerRows.Find(vRow => vRow.a_vItem?.a_iID == iID));

    public void OnSelectServer(KQ_ServerItemCtrl? vCtrl)
    {
        if (vCtrl.OrNull()?.a_vItem is not { IsClosed: false } vItem)
            return;

        foreach (var vRow in m_vServerRows)
            vRow.EnableSelectSet(vRow == vCtrl);

        m_vSelectCtrl.OrNull()?.ResetITEM(vItem);
        ChosenID = vItem.a_iID;
        KQ_APICtrl.SetURL(vItem.a_strURL);
        EnableList(false);
    }

    public void OnClickSelectCtrl() => EnableList(!m_bToggle);

    public void EnableList(bool bEnable)
    {
        m_bToggle = bEnable;
        EnableServerGrid(bEnable);
        m_vServerPanelBG.OrNull()?.SetActive(bEnable);
    }

    public void OnEnterServer()
    {
        // The list does not take a closed server's address, so the login would go to whichever was set before.
        if (m_dicServerItems.GetValueOrDefault(ChosenID) is { IsClosed: true })
        {
            ShowMessage(Localization.Get("text_key_ui_server_closed_choose"));
            EnableList(true);
            return;
        }

        DisableServerList();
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

        // The last choice may be that of another player on this machine, and here he would have to begin anew.
        if (
            m_dicServerItems.GetValueOrDefault(ChosenID) is not { a_bHasNick: true }
            && m_dicServerItems.Values.FirstOrDefault(vItem => vItem.a_bHasNick) is { } vOwn
        )
        {
            ChosenID = vOwn.a_iID;
        }
    }

    private int DrawServer() =>
        KQ_Util.Pick([.. m_dicServerItems.Values.Select(vItem => vItem.Weight)], 1) is [var iIndex, ..]
            ? m_dicServerItems.GetAt(iIndex).Key
            : 0;

    private void EnableServerGrid(bool bEnable) => m_vServerPanel.OrNull()?.Owner.SetActive(bEnable);

    private void DisableServerList() => ShowServerList(false);

    private void EnableServerList()
    {
        ShowServerList(true);
        ResetSelectCtrl();
        ResetServerGrid();
    }

    private void ResetSelectCtrl() => m_vSelectCtrl.OrNull()?.ResetITEM(m_dicServerItems.GetValueOrDefault(ChosenID));

    private void ShowServerList(bool bShow)
    {
        m_bEnableBackButton = bShow;
        m_vServerBackIMG.OrNull()?.Owner.SetActive(bShow);
        m_vServerListObj.OrNull()?.SetActive(bShow);
        EnableList(false);
    }

    private void ResetServerGrid()
    {
        m_vServerRows.Clear();
        DestroyGridChild(m_vServerGrid);
        foreach (var vItem in m_dicServerItems.Values)
        {
            if (
                AddDynamicUI(ServerRow, m_vServerGrid.OrNull()?.Owner, null)
                    .OrNull()
                    ?.Get<KQ_ServerItemCtrl>()
                    .OrNull() is
                { } vRow
            )
            {
                vRow.ResetITEM(vItem);
                vRow.EnableSelectSet(vItem.a_iID == ChosenID);
                m_vServerRows.Add(vRow);
            }
        }

        m_vServerGrid.OrNull()?.RepositionNow();
    }
}
