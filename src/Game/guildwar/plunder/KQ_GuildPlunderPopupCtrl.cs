using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Popup with the sides of the player's league, in which the player attacks a side or defends their own. It can be
/// opened in the town and in any stage.
/// </summary>
public class KQ_GuildPlunderPopupCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Covers the list for a moment after the player has pressed "refresh".</summary>
    [AssetName(typeof(SceneObject))]
    private const string ShortWait = "Prefabs/Base/UI/Common/popup_wait";

    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Labels, by <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    /// <summary>Other parts of the layout, by <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject[] m_vGameObj = [];

    [Needed]
    public KQ_StageCtrl m_vStageCtrl = null!;

    private int m_iTodayStage;

    /// <summary>The side whose button the player has pressed.</summary>
    private KQ_GuildPlunderItemCtrl? m_vCurrSelectGuild;

    /// <summary>
    /// Name of the attacked guild. It is kept here because the rows may be replaced while the start request is sent.
    /// </summary>
    private string? m_strTarget;

    /// <summary>True once the start request has been sent. From then on the scene changes in any case.</summary>
    private bool m_bHasSentStart;

    public enum KQ_Label
    {
        attack_success,
        defense_fail,
        bronze_team,
        exchange,
        my_plunder_point,
        count,
    }

    public enum KQ_GameObj
    {
        league_bronze,
        league_master,
        count,
    }

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public SceneObject? GetGameObj(KQ_GameObj eObject) => m_vGameObj.At((int)eObject);

    public void AddShownValues(ref StateHash hash) => hash.Add(Plunder.IsOpen);

    /// <summary>After the plunder, the popup still shows how it has ended, but nobody can fight any more.</summary>
    public void Redraw()
    {
        foreach (var vItem in m_vList.Rows<KQ_GuildPlunderItemCtrl>())
            vItem.ShowButtons();
    }

    /// <summary>Shows the popup and loads the sides.</summary>
    public void Activate()
    {
        Owner.SetActive(true);
        StartRequest(
            Account.DoAPI_PLUNDER_DAILY_RANK(
                Account.a_lSerialNO,
                Plunder.Today,
                new(this, nameof(OnPlunderDailyRank), null, 0)
            )
        );
    }

    /// <summary>Shows the loaded sides: master guilds, or the teams of the bronze league.</summary>
    /// <param name="iMapID">Stage of today's plunder, or 0 if it is unknown.</param>
    public void OnPlunderDailyRank(KQ_GuildPlunderDailyRankData[]? vRows, int iMapID)
    {
        if (vRows == null || iMapID == 0)
            return;

        m_iTodayStage = iMapID;
        UpdateOwnTeam(vRows);

        // Show the results of the player's guild above the list, and the headings of its league.
        ResetLabelValue(vRows);
        ResetActiveGameObj();
        if (Plunder.IsBronze)
            CreateListBronze(vRows);
        else
            CreateListMaster(vRows);

        // Request how many players fight at each core now.
        SendGuildBattleInfo();
    }

    /// <summary>Notes the team of the player's guild, which also decides whether it is in the bronze league.</summary>
    private static void UpdateOwnTeam(KQ_GuildPlunderDailyRankData[] vRows)
    {
        var vOwnGuild = Array.Find(vRows, vRow => vRow.a_iGuildNo == OwnGuildNo);
        if (vOwnGuild != null)
            Account.a_vGuild?.a_iTeam = vOwnGuild.a_iTeam;
    }

    /// <summary>
    /// Shows the results of the player's guild, the player's points, and how many points a key costs.
    /// </summary>
    public void ResetLabelValue(KQ_GuildPlunderDailyRankData[] vRows)
    {
        var vOwnGuild = Array.Find(vRows, vRow => vRow.a_iGuildNo == OwnGuildNo);
        if (vOwnGuild != null)
        {
            ResetFormatKEY(GetLabel(KQ_Label.attack_success), PlainFormatKey, vOwnGuild.a_iAttack);

            // This is how often the guild has lost its core.
            ResetFormatKEY(GetLabel(KQ_Label.defense_fail), PlainFormatKey, vOwnGuild.a_iDefence);

            // Teams are stored from 0 and shown from 1.
            ResetFormatKEY(GetLabel(KQ_Label.bronze_team), "text_key_format_team", vOwnGuild.a_iTeam + 1);
        }

        var (fPoints, fKeys) = Plunder.ExchangeRate;
        ResetFormatKEY(GetLabel(KQ_Label.exchange), "text_key_ui_terripoint_exchange_explain", fPoints, fKeys);

        int iOwnPoints = Account.a_vGuildPersonalInfo.a_iPlunderPoint;
        ResetFormatKEY(GetLabel(KQ_Label.my_plunder_point), PlainFormatKey, iOwnPoints);
    }

    public void ResetActiveGameObj()
    {
        GetGameObj(KQ_GameObj.league_bronze)?.SetActive(Plunder.IsBronze);
        GetGameObj(KQ_GameObj.league_master)?.SetActive(!Plunder.IsBronze);
    }

    /// <summary>Lists the bronze teams, the player's own team first.</summary>
    public void CreateListBronze(KQ_GuildPlunderDailyRankData[] vRows) =>
        m_vList.Show(
            KQ_Constant.m_strGuildPlunderItem,
            Plunder.GroupBronzeTeams(vRows).OrderBy(vTeam => vTeam.Side != Plunder.OwnSide),
            (KQ_GuildPlunderItemCtrl vItem, (int Side, List<KQ_GuildPlunderDailyRankData> Guilds) vTeam) =>
                vItem.ResetItem(vTeam.Guilds, vTeam.Side)
        );

    /// <summary>Lists the master guilds, the player's own guild first.</summary>
    public void CreateListMaster(KQ_GuildPlunderDailyRankData[] vRows)
    {
        var vOwnGuild = vRows.Where(vRow => vRow.a_iGuildNo == OwnGuildNo);
        var vOtherGuilds = vRows.Where(vRow => vRow.a_strGuildName != Account.a_vGuild?.a_strGuildName);
        m_vList.Show(
            KQ_Constant.m_strGuildPlunderItem,
            vOwnGuild.Concat(vOtherGuilds),
            (KQ_GuildPlunderItemCtrl vItem, KQ_GuildPlunderDailyRankData vRow) => vItem.ResetItem(vRow)
        );
    }

    public void SendGuildBattleInfo() => Plunder.RequestBattles();

    /// <summary>
    /// Shows for each side how many players fight at its core, and how long the core has been standing.
    /// </summary>
    public void OnGuildBattleInfo(CS_GUILDBATTLEINFO_ACK vMSG)
    {
        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = Plunder.BattleOf(vMSG, Plunder.OwnSide).Seconds;
        foreach (var vItem in m_vList.Rows<KQ_GuildPlunderItemCtrl>())
        {
            var (iAttackers, iDefenders, iSeconds) = Plunder.BattleOf(vMSG, vItem.a_iGuildNo);
            vItem.ResetAddINFO(iAttackers, iDefenders, iAttackers != 0, iSeconds);
        }
    }

    /// <summary>
    /// Requests the current fights again. The list is covered for half a second, so that this is visible.
    /// </summary>
    public void OnButtonRefresh()
    {
        Start(WaitSecond(CurrentScreen?.AddDynamicUI(ShortWait, Owner), 0.5f));
        SendGuildBattleInfo();
    }

    /// <summary>Closes an object after some seconds.</summary>
    public IEnumerator WaitSecond(SceneObject? vOBJ, float fSeconds)
    {
        while (fSeconds > 0)
        {
            yield return null;
            fSeconds -= Time.UnscaledDelta;
        }

        CurrentScreen?.DestroyUI(vOBJ);
    }

    public void OnButtonState() => KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL();

    /// <summary>Called when the player presses the button of a side.</summary>
    public void ItemStartButton(KQ_GuildPlunderItemCtrl vItem, bool bAttack)
    {
        m_vCurrSelectGuild = vItem;
        if (bAttack)
            OnClickStartButton();
        else
            OnClickDefenseButton();
    }

    public void OnClickStartButton() => WatingPopup(nameof(ClickStartButton));

    public void OnClickDefenseButton() => WatingPopup(nameof(ClickDefenseButton));

    /// <summary>
    /// Calls an operation of this popup. In a plunder, a countdown runs first, so that players cannot escape a fight by
    /// changing to another side.
    /// </summary>
    public void WatingPopup(string strOperation)
    {
        var onContinue = new Callback(this, strOperation);
        if (KQ_UIBase.CurrentMode is not PlunderMode)
        {
            ExecDelegate(onContinue);
            return;
        }

        CurrentScreen?.CreateWaitingPopup().OrNull()?.ResetData("text_key_ui_format_end_waitting", [onContinue]);
    }

    /// <summary>Attacks the selected side.</summary>
    public void ClickStartButton()
    {
        var vItem = m_vCurrSelectGuild.OrNull();
        if (vItem == null)
            return;

        m_strTarget = vItem.a_vGuildPlunderDailyRankData?.a_strGuildName;
        RequestRoom(bAttack: true, vItem.a_iGuildNo);
    }

    /// <summary>Defends the core of the player's own side.</summary>
    public void ClickDefenseButton() => RequestRoom(bAttack: false, Plunder.OwnSide);

    /// <summary>
    /// Ends the stage that the player is in, reports its result, and then starts the plunder. Called when the service
    /// has assigned a room to a player who is in a stage.
    /// </summary>
    public void OnAPIStageResult(bool bAttack, int iGuildNo)
    {
        // An arena match or a duel has no result to report.
        if (KQ_UIBase.CurrentMode is OneOnOneMode)
            DoGuildPlunderStart(bAttack, iGuildNo);
        else if (CurrentScreen is KQ_PlayUI vStage)
            vStage.StartWithInputLocked(LeaveStageForPlunder(vStage, bAttack, iGuildNo));
    }

    private IEnumerator LeaveStageForPlunder(KQ_PlayUI vStage, bool bAttack, int iGuildNo)
    {
        var onReported = new Callback(this, nameof(DoGuildPlunderStart), bAttack, iGuildNo);
        yield return vStage.SubmitEarnings(bWon: false, onReported);

        // If the report has failed, the plunder does not start. But a shared stage cannot go on: the room session
        // already belongs to the plunder.
        if (!m_bHasSentStart && vStage.a_bUseNET)
            vStage.GoToTown();
    }

    /// <summary>Pays for the plunder.</summary>
    public void DoGuildPlunderStart(bool bAttack, int iGuildNo)
    {
        m_bHasSentStart = true;
        Plunder.Start(m_iTodayStage, bAttack, iGuildNo, new Callback(this, nameof(OnPlunderStart), bAttack));
    }

    public void OnPlunderStart(bool bAttack) => Plunder.Enter(m_vStageCtrl, m_iTodayStage, bAttack, m_strTarget);

    /// <summary>
    /// Requests a room in which the player can fight at a side's core. If the player is in a stage, it is ended first.
    /// </summary>
    private void RequestRoom(bool bAttack, int iSide)
    {
        bool bIsInStage = CurrentScreen is KQ_PlayUI { a_vStageDB.a_vStageData: not null };
        string strNextStep = bIsInStage ? nameof(OnAPIStageResult) : nameof(DoGuildPlunderStart);
        CurrentScreen?.PlunderReq(m_iTodayStage, iSide, new Callback(this, strNextStep, bAttack, iSide));
    }
}
