namespace Orvane.Game;

// The result window of dungeons and raids: rewards, shares of the damage, and the buttons that start another run.
public partial class KQ_ResultCtrl : ILiveView
{
    /// <summary>An odin balance above this is shown in thousands.</summary>
    private const int MaxOdinInFull = 1_000_000;

    /// <summary>Parent of the rows for the raid members.</summary>
    public SceneObject? m_vRaidContributionObject;

    /// <summary>[0] the player, [1] and [2] the companions or allies.</summary>
    public RaidContributionRow[] m_vRealTimeRaidContributions = [];

    /// <summary>Shown if the player has earned a buff in a live raid.</summary>
    public SceneObject? m_vRealTimeRaidRewardICON;

    /// <summary>Parent of the buff's icon.</summary>
    public SceneObject? m_vRealTimeRaidRewardIconPos;

    /// <summary>Template of the buff's icon.</summary>
    public SceneObject? m_vIconPrefab;

    /// <summary>Name and effects of the buff.</summary>
    public Label? m_vRealTimeRaidRewardVALUE;

    /// <summary>Panel with the player's odin balance, which pays for a revival in a live raid.</summary>
    public SceneObject? m_vRealTimeRaidResource;

    /// <summary>Shows the odin balance.</summary>
    public Label? m_vRealTimeRaidResourceVALUE;

    /// <summary>Cell size of the item grid when it shows a wide row instead of items.</summary>
    public Vector2 m_vWideCellSize;

    /// <summary>Grid for the rewards of the tower.</summary>
    [Needed]
    public Grid m_vRewardGrid = null!;

    private KQ_IconCtrl? m_vBuffPicture;

    public virtual void AddPveRewardITEM()
    {
        var vHero = Account.GetCharacterDB();
        if (IsGraded && vHero != null && Mode is DungeonMode vDungeon)
            vDungeon.ShowVictoryRewards(this, vHero);
    }

    /// <summary>Deals the items that a victory in a dungeon has brought as cards, which the player turns.</summary>
    public void ShowRewardCard(List<KQ_ItemBase>? vITEMs)
    {
        if (vITEMs == null || vITEMs.Count == 0)
            return;

        if (IsGraded && Mode is DungeonMode vDungeon)
        {
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Raid, vDungeon.ShowOffAction, vITEMs.Count, vCards =>
                vCards.a_vResultItem = vITEMs
            );
        }
    }

    public void OnTryKayaNextFloor() => OnAPIStageResult(bExit: false, nameof(DoTryKayaNextFloor), vLoader: null);

    public void OnReTryKayaCurrentFloor() =>
        OnAPIStageResult(bExit: false, nameof(DoTryKayaCurrentFloor), vLoader: null);

    public void OnReTryRaidCurrentFloor() =>
        OnAPIStageResult(bExit: false, nameof(DoTryRaidCurrentFloor), vLoader: null);

    /// <summary>Leads back to the menu of the daily dungeon, where the player chooses the next run.</summary>
    public void OnButtonRetryDaily(KQ_SceneLoader? vLoader)
    {
        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.dayli;
        OnAPIStageResult(bExit: false, nameof(OnFinishStageComplete), vLoader);
    }

    public void DoTryKayaNextFloor(KQ_SceneLoader? vLoader) => StartAnotherRun(eSuccessGroups.btt_next_stage);

    public void DoTryKayaCurrentFloor(KQ_SceneLoader? vLoader) => StartAnotherRun(eSuccessGroups.btt_retry_kaya);

    public void DoTryRaidCurrentFloor(KQ_SceneLoader? vLoader) => StartAnotherRun(eSuccessGroups.btt_retry_raid);

    /// <summary>Loads the next floor, or the same stage again, once the service has accepted the run.</summary>
    public void DoSelectFloor(KQ_StageCtrl vNode, bool bNext)
    {
        var vStage = bNext ? m_vStageData!.a_vNext! : m_vStageData!;
        if (Mode is DungeonMode vDungeon)
            vDungeon.OnRetry(vStage);

        vNode.LoadStage(vStage.a_iID);
    }

    public void RealTimeRaidExit() => DoAPI_SaveCheck_Result(null);

    /// <summary>Shows a button that starts another run, with the icon of the dungeon key that the run costs.</summary>
    internal void ShowRetryButton(eSuccessGroups eButton)
    {
        Show(eButton);
        var vButton = GetSuccessUI(eButton).OrNull()?.Get<Button>();
        vButton?.Icon.OrNull()?.SpriteName = KQ_ResourceData.GetIconKeyData(Mode.Price);
    }

    /// <summary>Makes a button the default one, or the exit if the player cannot pay for the button's stage.</summary>
    internal void ChooseDefaultButton(eSuccessGroups eButton, KQ_StageData? vStage)
    {
        bool bCanStart = vStage != null && Account.CanPay(vStage);
        SetDefaultButton(bCanStart ? eButton : eSuccessGroups.btt_go_lobby);
    }

    /// <summary>Starts the next floor or the same stage again, whichever the button offers.</summary>
    private void StartAnotherRun(eSuccessGroups eButton)
    {
        bool bNextFloor = eButton == eSuccessGroups.btt_next_stage;
        var vStage = bNextFloor ? m_vStageData?.a_vNext : m_vStageData;
        if (vStage == null || Mode is not DungeonMode vDungeon)
            return;

        // An announced restart of the game has waited for the end of this stage.
        if (KQ_UIBase.IsRestartPending)
        {
            GotoStartUI();
            return;
        }

        if (!Account.CanPay(vStage))
        {
            ReturnToTownWithoutKeys();
            return;
        }

        // After the payment, DoSelectFloor uses this component of the button to load the stage.
        var vStageLoader = GetSuccessUI(eButton).OrNull()?.Get<KQ_StageCtrl>();
        if (!vStageLoader.Exists())
            return;

        var onPaid = CreateEventDelegate(this, nameof(DoSelectFloor), vStageLoader, bNextFloor);
        PayForRun(vStage, vDungeon, onPaid);
    }

    /// <summary>Asks the service to start a run and to take its price. If it does, onPaid runs.</summary>
    private void PayForRun(KQ_StageData vStage, DungeonMode vDungeon, Callback? onPaid)
    {
        // In these dungeons, the player cannot choose the kind of goods, so the type is always "item".
        var vRequest = Account.DoAPI_PVE_STAGE_START(
            vStage.a_iID,
            KQ_ShopGoodsType.item,
            iRate: vDungeon.RetryRate,
            bTutorial: false,
            onPaid
        );

        // Close sends the request. Until the service replies, the player can't use the window.
        Close(vRequest);
    }

    /// <summary>Tells the player that they cannot pay for another run, and then leads to the town.</summary>
    private void ReturnToTownWithoutKeys()
    {
        string strText = Localization.Get("text_key_ui_need_kaya_key");
        Callback?[] onClosed = [CreateEventDelegate(this, nameof(ReturnTown))];
        Stage.OrNull()?.MessageBox(KQ_MBType.OneButton, strText, [m_strOkKEY], [onClosed, onClosed]);
    }

    /// <summary>Shows how much damage the player and the two companions have done in a party raid.</summary>
    internal void ShowContribution()
    {
        var vStage = Stage.OrNull();
        ShowContributions([vStage?.a_vMainChar, vStage?.GetBotChar(0), vStage?.GetBotChar(1)]);
    }

    /// <summary>Shows how much damage each player who is still there has done in a live raid.</summary>
    internal void ShowContributionRTRaid()
    {
        if (Stage.OrNull() is not { } vStage || vStage.a_vGamePanel.OrNull() is not { } vPanel)
            return;

        // This shows the player's mercenary points, if they were a mercenary in this raid or had hired one.
        RealTimeRaidPointSet(m_vRealTimeRaidTitleSet, eLabelGroups.real_time_raid_mercenary_point_value);

        ShowContributions([.. vPanel.a_vPartyMemberNo.Select(vStage.FindCHAR)]);
    }

    private void ShowContributions(KQ_CharacterCtrl?[] vMembers)
    {
        Show(m_vRaidContributionObject);
        Hide(m_vBottomLine);

        var fShares = Stage.OrNull()?.a_vGamePanel.OrNull()?.a_fRaidContribution ?? [];
        for (int i = 0; i < m_vRealTimeRaidContributions.Length; i++)
            m_vRealTimeRaidContributions[i].Show(vMembers.ElementAtOrDefault(i), fShares.ElementAtOrDefault(i));
    }

    internal void ResetRealTimeRaidResource()
    {
        Show(m_vRealTimeRaidResource);
        Redraw();
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(Account.a_lOdin);

    /// <summary>Shows the player's current odin balance.</summary>
    public void Redraw()
    {
        if (Account.a_lOdin > MaxOdinInFull)
            ResetWealthK(m_vRealTimeRaidResourceVALUE, Account.a_lOdin);
        else
            ResetWealth(m_vRealTimeRaidResourceVALUE, Account.a_lOdin);
    }

    /// <summary>Shows the buff that the player has earned in a live raid, if any.</summary>
    internal void ResetRealTimeRaidReward()
    {
        // The values of the enumeration are buff ids.
        int iBuffID = (int?)Stage.OrNull()?.a_eCurrRealTimeRaidReward ?? 0;
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        SetPartsActive(vBuff != null, m_vRealTimeRaidRewardICON);
        if (vBuff == null)
        {
            Hide(eLabelGroups.reward_label);
            return;
        }

        ResetFormatKEY(m_vRealTimeRaidRewardVALUE, PlainValueKey, vBuff.GetAllOptionText());
        if (!m_vBuffPicture.Exists())
            m_vBuffPicture = KQ_IconCtrl.CreateImageCTRL(m_vIconPrefab, m_vRealTimeRaidRewardIconPos);

        m_vBuffPicture.OrNull()?.SetImage(vBuff.a_eImageType);
    }
}

/// <summary>Row of the result window that shows a raid member's share of the damage to the bosses.</summary>
public class RaidContributionRow : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vClassIcon = null!;

    [Needed]
    public Label? m_vNickName,
        m_vLevel,
        m_vContribution;

    [Needed]
    public ProgressBar m_vSlider = null!;

    /// <summary>Shows a member's share of the damage.</summary>
    /// <param name="vMember">Null, or a member who has left, hides the row.</param>
    /// <param name="fShare">From 0 to 1.</param>
    internal void Show(KQ_CharacterCtrl? vMember, float fShare)
    {
        var vRecord = vMember.OrNull()?.a_vCharacterDB;
        Owner.SetActive(vRecord != null);
        if (vRecord == null)
            return;

        m_vClassIcon.SpriteName = vRecord.a_strUIIcon;
        m_vSlider.Value = fShare;
        ResetFormatKEY(m_vNickName, PlainValueKey, ColourTags.Escape(vMember!.m_strNickName));
        ResetFormatKEY(m_vLevel, "text_key_ui_format_level", vRecord.a_iLevel);

        // The conversion to decimal rounds the share to 7 digits. As a float, 0.3 * 100 would be 30.000002, and become
        // 31.
        int iPercent = (int)Math.Ceiling((decimal)fShare * 100);
        ResetFormatKEY(m_vContribution, "text_key_format_contribution", iPercent);
    }
}
