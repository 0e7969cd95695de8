using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// The sides of the own league, from the town or from within any stage: to attack one, or to defend the own.
/// </summary>
public class KQ_GuildPlunderPopupCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    private const string ShortWait = "Prefabs/Base/UI/Common/popup_wait";

    [Needed]
    public GuildList m_vList = null!;

    /// <summary>By <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    /// <summary>By <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject[] m_vGameObj = [];

    [Needed]
    public KQ_StageCtrl m_vStageCtrl = null!;

    private int m_iTodayStage;
    private int m_iLoads;
    private KQ_GuildPlunderItemCtrl? m_vCurrSelectGuild;

    // The rows may be built anew while a start is on its way.
    private string? m_strTarget;

    // Whatever comes of a start, the scene changes.
    private bool m_bStarts;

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

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        hash.Add(Account.a_vGuild != null);
        hash.Add(CurrentScreen?.IsInputLocked == true);
        hash.Add(Account.a_iLoads);
    }

    /// <summary>
    /// Nobody can start from here once the hours are over, or once he has left his guild. A start that is on its way
    /// leads on through this popup, and out of a stage that has been given up for it.
    /// </summary>
    public void Redraw()
    {
        // The list was turned away until the account had been loaded again.
        if (Plunder.IsOpen && m_iTodayStage == 0 && m_iLoads != Account.a_iLoads)
            Activate();

        if (Plunder.IsOpen || CurrentScreen?.IsInputLocked == true)
            return;

        CurrentScreen?.DestroyUI(CurrentScreen?.a_vGuildTeamInfoPopupCtrl?.Owner);
        CurrentScreen?.DestroyUI(Owner);

        // The stage of a plunder tells it itself.
        if (Account.a_vGuild != null && KQ_UIBase.CurrentMode is not PlunderMode)
            ShowBriefMessage("text_key_ui_today_plunder_end_msg_001");
    }

    public void Activate()
    {
        Owner.SetActive(true);
        m_iLoads = Account.a_iLoads;
        Request(
            Account.DoAPI_PLUNDER_DAILY_RANK(
                Account.a_lSerialNO,
                Plunder.Today,
                new(this, nameof(OnPlunderDailyRank), null, 0)
            )
        );
    }

    public void OnPlunderDailyRank(KQ_GuildPlunderDailyRankData[]? vRows, int iMapID)
    {
        if (vRows == null || iMapID == 0)
            return;

        m_iTodayStage = iMapID;
        ResetLabelValue(vRows);
        ResetActiveGameObj();
        if (Plunder.IsBronze)
            CreateListBronze(vRows);
        else
            CreateListMaster(vRows);

        SendGuildBattleInfo();
    }

    public void ResetLabelValue(KQ_GuildPlunderDailyRankData[] vRows)
    {
        if (Array.Find(vRows, vRow => vRow.a_iGuildNo == OwnGuildNo) is { } vOwn)
        {
            ResetFormatKEY(GetLabel(KQ_Label.attack_success), PlainFormatKey, vOwn.a_iAttack);
            ResetFormatKEY(GetLabel(KQ_Label.defense_fail), PlainFormatKey, vOwn.a_iDefence);
            ResetFormatKEY(GetLabel(KQ_Label.bronze_team), "text_key_format_team", vOwn.a_iTeam + 1);
            Account.a_vGuild?.a_iTeam = vOwn.a_iTeam;
        }

        ResetFormatKEY(
            GetLabel(KQ_Label.exchange),
            "text_key_ui_terripoint_exchange_explain",
            Plunder.Rate.Points,
            Plunder.Rate.Keys
        );
        ResetFormatKEY(
            GetLabel(KQ_Label.my_plunder_point),
            PlainFormatKey,
            Account.a_vGuildPersonalInfo.a_iPlunderPoint
        );
    }

    public void ResetActiveGameObj()
    {
        GetGameObj(KQ_GameObj.league_bronze)?.SetActive(Plunder.IsBronze);
        GetGameObj(KQ_GameObj.league_master)?.SetActive(!Plunder.IsBronze);
    }

    public void CreateListBronze(KQ_GuildPlunderDailyRankData[] vRows) =>
        m_vList.Show(
            KQ_Constant.m_strGuildPlunderItem,
            Plunder.Teams(vRows).OrderBy(vTeam => vTeam.Side != Plunder.OwnSide),
            (KQ_GuildPlunderItemCtrl vItem, (int Side, List<KQ_GuildPlunderDailyRankData> Guilds) vTeam) =>
                vItem.ResetItem(vTeam.Guilds, vTeam.Side)
        );

    public void CreateListMaster(KQ_GuildPlunderDailyRankData[] vRows) =>
        m_vList.Show(
            KQ_Constant.m_strGuildPlunderItem,
            vRows
                .Where(vRow => vRow.a_iGuildNo == OwnGuildNo)
                .Concat(vRows.Where(vRow => vRow.a_strGuildName != Account.a_vGuild?.a_strGuildName)),
            (KQ_GuildPlunderItemCtrl vItem, KQ_GuildPlunderDailyRankData vRow) => vItem.ResetItem(vRow)
        );

    public void SendGuildBattleInfo() => Plunder.AskForBattles();

    public void OnGuildBattleInfo(CS_GUILDBATTLEINFO_ACK vMSG)
    {
        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = Plunder.BattleOf(vMSG, Plunder.OwnSide).Seconds;
        foreach (var vItem in m_vList.Rows<KQ_GuildPlunderItemCtrl>())
        {
            var (iAttackers, iDefenders, iSeconds) = Plunder.BattleOf(vMSG, vItem.a_iGuildNo);
            vItem.ResetAddINFO(iAttackers, iDefenders, iAttackers != 0, iSeconds);
        }
    }

    public void OnButtonRefresh()
    {
        Start(WaitSecond(CurrentScreen?.AddDynamicUI(ShortWait, Owner), 0.5f));
        SendGuildBattleInfo();
    }

    public IEnumerator WaitSecond(SceneObject? vOBJ, float fSeconds)
    {
        for (; fSeconds > 0; fSeconds -= Time.UnscaledDelta)
            yield return null;

        CurrentScreen?.DestroyUI(vOBJ);
    }

    public void OnButtonState() => KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL();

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

    /// <summary>Nobody slips out of a plunder without its countdown; elsewhere the operation runs at once.</summary>
    public void WatingPopup(string strOperation)
    {
        if (KQ_UIBase.CurrentMode is PlunderMode)
        {
            CurrentScreen
                ?.CreateWaitingPopup()
                .OrNull()
                ?.ResetData("text_key_ui_format_end_waitting", [new Callback(this, strOperation)]);
        }
        else
        {
            ExecDelegate(new Callback(this, strOperation));
        }
    }

    public void ClickStartButton()
    {
        if (m_vCurrSelectGuild.OrNull() is not { } vItem)
            return;

        m_strTarget = vItem.a_vGuildPlunderDailyRankData?.a_strGuildName;
        AskForRoom(bAttack: true, vItem.a_iGuildNo);
    }

    public void ClickDefenseButton() => AskForRoom(bAttack: false, Plunder.OwnSide);

    /// <summary>Gives up the running stage, in the way of its kind, before the plunder starts.</summary>
    public void OnAPIStageResult(bool bAttack, int iGuildNo)
    {
        if (CurrentScreen is KQ_PlayUI vStage)
            vStage.StartWithInputLocked(GiveUp(vStage));

        IEnumerator GiveUp(KQ_PlayUI vStage)
        {
            yield return vStage.SubmitEarnings(
                bWon: false,
                new Callback(this, nameof(DoGuildPlunderStart), bAttack, iGuildNo)
            );

            // The room session is aimed at the plunder by now, and would not come back to this stage.
            if (!m_bStarts && vStage.a_bUseNET)
                vStage.GoToTown();
        }
    }

    public void DoGuildPlunderStart(bool bAttack, int iGuildNo)
    {
        m_bStarts = true;
        Plunder.Start(m_iTodayStage, bAttack, iGuildNo, new Callback(this, nameof(OnPlunderStart), bAttack));
    }

    public void OnPlunderStart(bool bAttack) => Plunder.Enter(m_vStageCtrl, m_iTodayStage, bAttack, m_strTarget);

    private void AskForRoom(bool bAttack, int iSide) =>
        CurrentScreen?.PlunderReq(
            m_iTodayStage,
            iSide,
            new Callback(
                this,
                CurrentScreen is KQ_PlayUI { a_vStageDB.a_vStageData: not null }
                    ? nameof(OnAPIStageResult)
                    : nameof(DoGuildPlunderStart),
                bAttack,
                iSide
            )
        );
}
