using static Orvane.Game.KQ_ReinforceCostType;

namespace Orvane.Game;

/// <summary>
/// Offers the three ways to change an item's reinforcement step, and shows how each attempt has ended.
/// </summary>
public class KQ_ReinforceItemCtrl : KQ_Component, ISmithyPanel, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string RatePopup = "Prefabs/UI/Common/popup_reinforce_rate";

    [TextKey]
    private static readonly IReadOnlyList<string> RiskKeys =
    [
        "text_key_smith_risk_none",
        "text_key_smith_risk_premium",
        "text_key_smith_risk_back",
    ];

    /// <summary>Stands beside the chat while that is open.</summary>
    [Needed]
    public Widget m_vWindow = null!;

    [Needed]
    public ItemHeading m_vItemCtrl = null!;

    [Needed]
    public ChangeSheet m_vSheet = null!;

    [Needed]
    public Label m_vGradeLabel = null!;

    [Needed]
    public Label m_vAfterGradeLabel = null!;

    /// <summary>The flash after a result. Its end calls <see cref="EnableEffectSub"/>.</summary>
    [Needed]
    public FadeTween m_vEffect = null!;

    /// <summary>The omen that now and then drifts over the anvil. It tells nothing.</summary>
    [Needed]
    public Sprite m_vHiddenMark = null!;

    /// <summary>The B and C tickets of the plain way, then the P tickets of the other two.</summary>
    [Needed]
    public NeedCounter[] m_vTickets = [];

    [Needed]
    public PriceButton m_vNormalBtn = null!;

    /// <summary>
    /// By <see cref="KQ_ReinforceCostType"/>: the chance, and what a failure costs or why there can be no attempt.
    /// </summary>
    [Needed]
    public Label[] m_vChances = [];

    [Needed]
    public Label[] m_vRisks = [];

    [Needed]
    public Button[] m_vStarts = [];

    /// <summary>Takes the tap that cuts the counter short.</summary>
    [Needed]
    public SceneObject m_vSkip = null!;

    private int m_iReinforceGrade;
    private float m_fHiddenTime;

    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    /// <summary>The row of the next step; none at the last.</summary>
    [NotContent]
    public KQ_ReinforceData? a_vDATA { get; private set; }

    [NotContent]
    public KQ_ReinforceCostType a_eCostType { get; private set; }

    void ISmithyPanel.Follow() => ResetINFO(false, 0);

    void ISmithyPanel.PlayResult() => OnItemReinforceFinished();

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    /// <summary>What a failure has cost must not tell of it before the numbers have flown together.</summary>
    public void Redraw()
    {
        if (CurrentScreen?.a_vReinforceDirectCtrl.OrNull() == null)
            ResetCost();
    }

    public void ResetINFO(bool bEffect, int iChange)
    {
        if (a_vItem is not { a_vItemData: not null } vItem)
            return;

        ResetItemINFO(vItem, iChange);
        ResetResources(vItem, iChange);
        ResetCost();
        if (bEffect)
            EnableEffect();
    }

    public void ResetCost()
    {
        var vNext = a_vDATA = KQ_ReinforceData.GetData((a_vItem?.a_iReinforce ?? 0) + 1);
        int[] vNeeds =
            vNext == null ? [] : [vNext.a_btTicket_B, vNext.a_btTicket_C, vNext.a_btTicket_P, vNext.a_btTicket_P];
        foreach (var (i, vCounter) in m_vTickets.Index())
            vCounter.Show(vNeeds.ElementAtOrDefault(i));

        m_vNormalBtn.Show(vNext?.a_iGoldCost ?? 0);
        foreach (var eType in Enum.GetValues<KQ_ReinforceCostType>())
            ShowWay(eType);
    }

    public void OnClickReinforceStart(KQ_IndexCtrl? vCtrl)
    {
        if (!vCtrl.Exists() || a_vItem == null)
            return;

        var eType = (KQ_ReinforceCostType)vCtrl.a_iIndex;
        if (ObstacleTo(eType) is not { } vWhy)
            Confirm(eType);
        else if (vWhy.Shop is { } eShop)
            SmithyTexts.Ask(Localization.Get(vWhy.AnswerKey), CreateEventDelegate(this, nameof(MoveShop), eShop));
        else
            SmithyTexts.Refuse(Localization.Get(vWhy.AnswerKey));
    }

    public void OnItemReinforceStartBtnClick(int iType)
    {
        if (a_vItem == null || CurrentScreen is not { } vScreen)
            return;

        (a_eCostType, m_iReinforceGrade) = ((KQ_ReinforceCostType)iType, a_vItem.a_iReinforce);
        vScreen.a_vDirectValueData.a_lBeforeValue = m_iReinforceGrade;
        vScreen.a_vDirectValueData.a_strKey = "text_key_ui_inven_smith_menu_reinforce";
        OnDefaultHiddenEffect();
        var (iTicket1, iTicket2, btBack) = Reinforcement.TicketsOf(a_eCostType);
        vScreen.StartWithInputLocked(Account.DoAPI_REINFORCE(a_vItem.a_lGUID, iTicket1, iTicket2, btBack));
    }

    [Harmless]
    public void MoveShop(KQ_ShopTabType eType)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eType;
        KQ_InventoryUI.Current?.OnPopupGoShop();
    }

    public void EnableEffect()
    {
        m_vEffect.Owner.SetActive(true);
        m_vEffect.Restart();
    }

    /// <summary>For an effect that is to end in the counter only at step 0. Above that, input stays off.</summary>
    public void CheckEffectSub()
    {
        if (a_vItem?.a_iReinforce <= 0)
            EnableEffectSub();
    }

    /// <summary>Opens the counter, which gives the screen its input back when it goes.</summary>
    public void EnableEffectSub()
    {
        if (a_vItem == null || CurrentScreen is not { } vScreen)
            return;

        vScreen.a_vDirectValueData.a_lAfterValue = a_vItem.a_iReinforce;
        vScreen.AddDirectValueCtrl(KQ_DirectShowType.Reinforce_Direct);
        KQ_ReinforceDirectCtrl.PlayResultSound(a_vItem.a_iReinforce - m_iReinforceGrade);
        vScreen.DestroyUI(vScreen.a_vReinforceDirectCtrl?.Owner);
        if (vScreen.a_vDirectValueCtrl.Exists())
            m_vSkip.SetActive(true);
        else
            vScreen.OnEnableUICamera();
    }

    public void CloseCounter() => CurrentScreen?.DestroyUI(CurrentScreen.a_vDirectValueCtrl.OrNull()?.Owner);

    public void ShowHiddenEffect(KQ_ReinforceData vData)
    {
        if (
            KQ_FormulaData.GetReinforceHiddenEffectRate() is not [var iLeast, var iMost, ..]
            || LocalRandom.Range(0, 100) >= Math.Min(Math.Max(vData.a_btRate, iLeast), iMost)
        )
        {
            return;
        }

        ResetMark();
        m_vHiddenMark.Owner.SetActive(true);
        ItemHeading.Launch(m_vHiddenMark.Owner);
    }

    public void OnDefaultHiddenEffect()
    {
        m_vHiddenMark.Owner.SetActive(false);
        ItemHeading.Rewind(m_vHiddenMark.Owner);
    }

    public void OnClickRatePopup() =>
        CurrentScreen?.AddPopup<KQ_ReinforceRateCtrl>(RatePopup).OrNull()?.ResetLabel(a_vItem?.a_iReinforce ?? 0);

    public void OnItemReinforceFinished()
    {
        KQ_InventoryUI.Current?.OnItemResultPopup(
            a_vItem?.Copy(vCopy => vCopy.a_iReinforce--),
            a_vItem,
            true,
            KQ_InventoryUI.KQ_PopupDetailType.result
        );
        KQ_InventoryUI.Current?.ShowItemResult();
    }

    protected override void OnShown()
    {
        base.OnShown();
        m_fHiddenTime = KQ_FormulaData.GetReinforceHiddenEffectTime(0);
        OnDefaultHiddenEffect();
        if (CurrentScreen is { a_vChattingCTRL: null } vScreen)
        {
            vScreen.OpenChattingCTRL();
            vScreen.a_vChattingCTRL?.ResetExitButton();
            vScreen.a_vChattingCTRL?.StandAside(Owner);
        }
    }

    protected override void OnHidden()
    {
        base.OnHidden();

        // Over its search for a partner, the chat closes only that at first.
        while (CurrentScreen?.a_vChattingCTRL.Exists() == true)
            CurrentScreen.CloseChattingCTRL();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        MakeRoomForChat();
        bool bCounting = CurrentScreen?.a_vDirectValueCtrl.Exists() == true;
        m_vSkip.SetActive(m_vSkip.Active && bCounting);
        m_fHiddenTime = bCounting ? KQ_FormulaData.GetReinforceHiddenEffectTime(0) : m_fHiddenTime + Time.Delta;
        if (m_fHiddenTime <= KQ_FormulaData.GetReinforceHiddenEffectTime(1) || a_vItem == null)
            return;

        m_fHiddenTime = 0;
        if (
            KQ_ReinforceData.GetData(a_vItem.a_iReinforce) is { } vRow
            && CurrentScreen?.a_vUICamera.OrNull() is { Enabled: true }
        )
        {
            ShowHiddenEffect(vRow);
        }
    }

    private void MakeRoomForChat()
    {
        var vAnchor = new Vector2(CurrentScreen?.a_vChattingCTRL.Exists() == true ? 0 : 0.5f, 0.5f);
        if (m_vWindow.Anchor != vAnchor)
        {
            m_vWindow.Anchor = vAnchor;
            m_vWindow.UpdateAnchor();
        }
    }

    private void ResetItemINFO(KQ_GearItem vItem, int iChange)
    {
        m_vItemCtrl.Show(vItem);
        m_vGradeLabel.Text = KQ_UIBase.ResetReinforceColor(vItem.a_iReinforce, false);
        m_vAfterGradeLabel.Owner.SetActive(iChange != 0);
        m_vAfterGradeLabel.Text = iChange < 0 ? $"{iChange}" : $"+{iChange}";
        m_vAfterGradeLabel.Colour = Theme.Colours[iChange < 0 ? "danger" : "success"];
    }

    private void ResetResources(KQ_GearItem vItem, int iChange) =>
        ResetLeftINFO(vItem.Copy(vCopy => vCopy.a_iReinforce -= iChange), vItem);

    private void ResetLeftINFO(KQ_GearItem vBefore, KQ_GearItem vItem)
    {
        m_vSheet.Clear();
        ResetStatINFO(vBefore, vItem);
        ResetOptionINFO(vBefore, vItem);
    }

    private void ResetStatINFO(KQ_GearItem vBefore, KQ_GearItem vItem) => m_vSheet.AddStats(vBefore, vItem);

    private void ResetOptionINFO(KQ_GearItem vBefore, KQ_GearItem vItem) => m_vSheet.AddOptions(vBefore, vItem);

    private void Confirm(KQ_ReinforceCostType eType)
    {
        var vOptions = KQ_ResMGR.a_inst;
        byte[] vDoNotAsk = [vOptions.a_btReinforce_Normal, vOptions.a_btReinforce_Premium, vOptions.a_btReinforce_Back];
        if (vDoNotAsk[(int)eType] != 0)
        {
            OnItemReinforceStartBtnClick((int)eType);
            return;
        }

        SmithyTexts
            .Ask(
                Localization.Get(eType == back ? "text_key_ui_ask_reinforce1" : "text_key_ui_ask_reinforce0"),
                CreateEventDelegate(this, nameof(OnItemReinforceStartBtnClick), (int)eType)
            )
            .OrNull()
            ?.Get<KQ_MessageBoxCtrl>()
            .OrNull()
            ?.EnableDoNotSeeAgain((int)eType);
    }

    private void ShowWay(KQ_ReinforceCostType eType)
    {
        var (i, vWhy) = ((int)eType, ObstacleTo(eType));
        m_vChances[i].Text =
            a_vDATA is not { } vNext || vWhy is { IsPrice: false } ? TextFormatter.NoValue
            : eType == back ? $"±{Reinforcement.WidestSwing}"
            : $"{Reinforcement.ChanceOf(eType, vNext)}%";

        bool bRisky = eType == normal && a_vItem?.a_iReinforce >= Reinforcement.FirstRiskyStep;
        ResetFormatKEY(
            m_vRisks[i],
            vWhy?.ReasonKey ?? (bRisky ? "text_key_smith_risk_step" : RiskKeys[i]),
            vWhy?.Grade
        );
        m_vRisks[i].Colour = Theme.Colours[vWhy != null || bRisky ? "danger" : "text2"];

        // It still answers, and keeps its key.
        m_vStarts[i]
            .Restyle(
                vWhy != null ? "barred"
                : eType == normal ? "primary"
                : "secondary"
            );
        m_vStarts[i].Shortcut = eType == normal ? Key.Enter : Key.None;
    }

    /// <summary>What a click on that way is refused for.</summary>
    private Obstacle? ObstacleTo(KQ_ReinforceCostType eType)
    {
        if (a_vItem is not { } vItem || a_vDATA is not { } vNext)
            return new("text_key_ui_max_reinforce_state");
        if (eType == back && vItem.a_iReinforce == 0)
            return new("text_key_ui_disable_reinforce_cleaning");
        if (eType == normal && !Reinforcement.HasGradeFor(vItem, vNext))
        {
            return new(vNext.a_strErrorMSG, "text_key_smith_needs_grade")
            {
                Grade = new LocalizedText(KQ_ItemCtrl.GetGradeName((KQ_ItemGradeType)vNext.a_btMinGrade)),
            };
        }

        foreach (var (eResource, iAmount) in Reinforcement.Price(eType, vNext))
        {
            if (Account.GetResources(eResource) < iAmount)
                return LackOf(eResource) with { IsPrice = true };
        }

        return eType == normal && vNext.a_btPremium == 1 ? new("text_key_ui_enable_premium") : null;
    }

    private static Obstacle LackOf(KQ_ResourceType eResource) =>
        eResource switch
        {
            KQ_ResourceType.ticket_B => new("text_key_ui_not_enough_ticketB"),
            KQ_ResourceType.ticket_C => new("text_key_ui_not_enough_ticketC"),
            KQ_ResourceType.gold => new("text_key_ui_not_enough_gold", "text_key_error_gold_shortage")
            {
                Shop = KQ_ShopTabType.package,
            },
            _ => new("text_key_ui_not_enough_ticketP", "text_key_smith_lacks_ticket_p")
            {
                Shop = KQ_ShopTabType.upgrade_stone,
            },
        };

    // The last of the guilds' emblems is never picked.
    private void ResetMark()
    {
        if (
            KQ_GuildChartDataMgr.m_dicSymbolDATA.GetValueOrDefault(KQ_GuildSymbolPartType.Mark) is { Count: > 0 } vMarks
            && vMarks[LocalRandom.Range(0, vMarks.Count - 1)] is KQ_GuildSymbolMarkData vMark
        )
        {
            m_vHiddenMark.SpriteName = vMark.a_strMarkSpriteName;
        }
    }

    /// <param name="AnswerKey">Told at a click.</param>
    /// <param name="ReasonKey">Stands on the panel.</param>
    private sealed record Obstacle(string AnswerKey, string ReasonKey)
    {
        public Obstacle(string strKEY)
            : this(strKEY, strKEY) { }

        /// <summary>It can be bought away, so the chance is of interest all the same.</summary>
        public bool IsPrice { get; init; }

        /// <summary>The one that is needed.</summary>
        public LocalizedText? Grade { get; init; }

        /// <summary>Sells what is lacking; the answer then asks whether to go there.</summary>
        public KQ_ShopTabType? Shop { get; init; }
    }
}
