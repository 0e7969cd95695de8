namespace Orvane.Game;

// The result window in the dungeons: the tower's rewards, a raid's contributions and buff, and the ways straight on.
public partial class KQ_ResultCtrl : ILiveView
{
    private const int LongestPlainOdin = 1_000_000;

    /// <summary>Holds the members' rows, in both kinds of raid.</summary>
    public SceneObject? m_vRaidContributionObject;
    /// <summary>The player's own first.</summary>
    public RaidContributionRow[] m_vRealTimeRaidContributions = [];
    /// <summary>Shows the buff that a real-time raid has earned.</summary>
    public SceneObject? m_vRealTimeRaidRewardICON;
    public SceneObject? m_vRealTimeRaidRewardIconPos;
    public SceneObject? m_vIconPrefab;
    public Label? m_vRealTimeRaidRewardVALUE;
    /// <summary>Shows the odin from which a revival would be paid.</summary>
    public SceneObject? m_vRealTimeRaidResource;
    public Label? m_vRealTimeRaidResourceVALUE;
    /// <summary>The cell of the grid for a wide row.</summary>
    public Vector2 m_vKayaCell;
    /// <summary>Holds at large what a tower's floor or a king has brought.</summary>
    [Needed] public Grid m_vPrizes = null!;
    /// <summary>Holds the items of a raid, with their names.</summary>
    [Needed] public Grid m_vLoot = null!;

    private KQ_IconCtrl? m_vRaidRewardIcon;

    public virtual void AddPveRewardITEM()
    {
        if (IsGraded && Account.GetCharacterDB() is { } vHero)
            (Mode as DungeonMode)?.ShowPrizes(this, vHero);
    }

    public void ShowRewardCard(List<KQ_ItemBase>? vITEMs)
    {
        if (IsGraded && vITEMs?.Count > 0 && Mode is DungeonMode { Boast: var eBoast })
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Raid, eBoast, vITEMs.Count, vCards => vCards.a_vResultItem = vITEMs);
    }

    [Final]
    public void OnTryKayaNextFloor() => OnAPIStageResult(false, nameof(DoTryKayaNextFloor), null);

    [Final]
    public void OnReTryKayaCurrentFloor() => OnAPIStageResult(false, nameof(DoTryKayaCurrentFloor), null);

    [Final]
    public void OnReTryRaidCurrentFloor() => OnAPIStageResult(false, nameof(DoTryRaidCurrentFloor), null);

    [Final]
    public void OnButtonRetryDaily(KQ_SceneLoader? vLoader)
    {
        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.dayli;
        OnAPIStageResult(false, nameof(OnFinishStageComplete), vLoader);
    }

    public void DoTryKayaNextFloor(KQ_SceneLoader? vLoader) => GoOn(eSuccessGroups.btt_next_stage);

    public void DoTryKayaCurrentFloor(KQ_SceneLoader? vLoader) => GoOn(eSuccessGroups.btt_retry_kaya);

    public void DoTryRaidCurrentFloor(KQ_SceneLoader? vLoader) => GoOn(eSuccessGroups.btt_retry_raid);

    public void DoSelectFloor(KQ_StageCtrl vNode, bool bNext)
    {
        var vRow = bNext ? m_vStageData!.a_vNext! : m_vStageData!;
        (Mode as DungeonMode)?.OnAgain(vRow);
        vNode.LoadStage(vRow.a_iID);
    }

    public void RealTimeRaidExit() => DoAPI_SaveCheck_Result(null);

    internal void OfferAgain(eSuccessGroups eButton)
    {
        Show(eButton);
        GetSuccessUI(eButton).OrNone()?.Get<Button>()?.Icon.OrNone()?.SpriteName = KQ_ResourceData.GetIconKeyData(Mode.Price);
    }

    /// <summary>The amber button leads to the next fight, or home whoever can't pay for it.</summary>
    internal void LeadOn(eSuccessGroups eButton, KQ_StageData? vNext) =>
        MakeMain(vNext != null && Account.CanPay(vNext) ? eButton : eSuccessGroups.btt_go_lobby);

    private void GoOn(eSuccessGroups eButton)
    {
        if (Mode is not DungeonMode { RateAgain: var iRate })
            return;

        var bNext = eButton == eSuccessGroups.btt_next_stage;
        if ((bNext ? m_vStageData?.a_vNext : m_vStageData) is not { } vRow)
            return;

        if (KQ_UIBase.IsRestartDue)
            GotoStartUI();
        else if (!Account.CanPay(vRow))
        {
            Callback?[] vHome = [CreateEventDelegate(this, nameof(ReturnTown))];
            var strKEY = Mode.Price == KQ_ResourceType.gold ? Mode.ShortKey : "text_key_ui_need_kaya_key";
            Stage.OrNone()?.MessageBox(KQ_MBType.OneButton, Localization.Get(strKEY), [m_strOkKEY], [vHome, vHome]);
        }
        else if (GetSuccessUI(eButton).OrNone()?.Get<KQ_StageCtrl>().OrNone() is { } vNode)
        {
            var onStarted = CreateEventDelegate(this, nameof(DoSelectFloor), vNode, bNext);
            Close(Account.DoAPI_PVE_STAGE_START(vRow.a_iID, KQ_ShopGoodsType.item, iRate, false, onStarted));
        }
    }

    internal void ShowContribution() =>
        ShowMembers(
            [Member(Stage.OrNone()?.a_vMainChar), Member(Stage.OrNone()?.GetBotChar(0)), Member(Stage.OrNone()?.GetBotChar(1))]);

    internal void ShowContributionRTRaid()
    {
        if (Stage.OrNone() is not { } vStage || vStage.a_vGamePanel.OrNone() is not { } vPanel)
            return;
        RealTimeRaidPointSet(m_vRealTimeRaidTitleSet, eLabelGroups.real_time_raid_mercenary_point_value);
        ShowMembers([.. vPanel.a_vPartyMemberNo.Select(lID => Member(vStage.FindCHAR(lID)) ?? vPanel.Allies.GetValueOrDefault(lID))]);
    }

    private static RaidMember? Member(KQ_CharacterCtrl? vChar) =>
        vChar.OrNone() is { a_vCharacterDB: { } vRecord } vHere ? new(vHere.m_strNickName, vRecord) : null;

    private void ShowMembers(RaidMember?[] vMembers)
    {
        var fShares = Stage.OrNone()?.a_vGamePanel.OrNone()?.a_fRaidContribution ?? [];
        Show(m_vRaidContributionObject);
        Hide(m_vBottomLine);
        foreach (var (i, vRow) in m_vRealTimeRaidContributions.Index())
            vRow.Show(vMembers.ElementAtOrDefault(i), fShares.ElementAtOrDefault(i));
    }

    internal void ResetRealTimeRaidResource()
    {
        Show(m_vRealTimeRaidResource);
        Redraw();
    }

    /// <summary>A further card is paid from this purse.</summary>
    public void Watch(ref Reading reading) => reading.Add(Account.a_lOdin);

    public void Redraw()
    {
        if (Account.a_lOdin > LongestPlainOdin)
            ResetWealthK(m_vRealTimeRaidResourceVALUE, Account.a_lOdin);
        else
            ResetWealth(m_vRealTimeRaidResourceVALUE, Account.a_lOdin);
    }

    internal void ResetRealTimeRaidReward()
    {
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, (int?)Stage.OrNone()?.a_eCurrRealTimeRaidReward ?? 0);
        Switch(vBuff != null, m_vRealTimeRaidRewardICON);
        if (vBuff == null)
        {
            Hide(eLabelGroups.reward_label);
            return;
        }

        ResetFormatKEY(
            m_vRealTimeRaidRewardVALUE, "text_key_raid_buff_earned", new LocalText(vBuff.a_strNameKEY), vBuff.GetAllOptionText());
        m_vRaidRewardIcon = m_vRaidRewardIcon.OrNone() ?? KQ_IconCtrl.CreateImageCTRL(m_vIconPrefab, m_vRealTimeRaidRewardIconPos);
        m_vRaidRewardIcon.OrNone()?.SetImage(vBuff.a_eImageType);
    }
}

/// <summary>Who takes part in a raid, whether he is there or has lost the connection.</summary>
internal sealed record RaidMember(string Name, KQ_CharacterDB Record);

/// <summary>One member of a raid, with his share of the bosses' life.</summary>
public class RaidContributionRow : KQ_SimpleComp
{
    [Needed] public Sprite m_vClassIcon = null!;
    [Needed] public Label? m_vNickName, m_vLevel, m_vContribution;
    [Needed] public ProgressBar m_vSlider = null!;

    internal void Show(RaidMember? vMember, float fShare)
    {
        Owner.SetActive(vMember != null);
        if (vMember is not var (strName, vRecord))
            return;
        m_vClassIcon.SpriteName = vRecord.a_strUIIcon;
        m_vSlider.Value = fShare;
        ResetFormatKEY(m_vNickName, m_strValueKEY, ColourTags.Quote(strName));
        ResetFormatKEY(m_vLevel, "text_key_ui_format_level", vRecord.a_iLevel);
        // As a decimal, or a float's error would round a whole share up.
        ResetFormatKEY(m_vContribution, "text_key_format_contribution", (int)Math.Ceiling((decimal)fShare * 100));
    }
}
