using static Orvane.Game.KQ_ReinforceCostType;

namespace Orvane.Game;

/// <summary>
/// Panel that reinforces an item. It has a button for each <see cref="KQ_ReinforceCostType"/>, with the chance and the
/// risk. The chat is open beside them, because good results are announced there.
/// </summary>
public class KQ_ReinforceItemCtrl : KQ_Component, ISmithyPanel, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string RatePopup = "Prefabs/UI/Common/popup_reinforce_rate";

    /// <summary>Text keys for what a failure costs, by <see cref="KQ_ReinforceCostType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> RiskKeys =
    [
        "text_key_smith_risk_none",
        "text_key_smith_risk_premium",
        "text_key_smith_risk_back",
    ];

    /// <summary>
    /// The ways to reinforce the item. They are on the left while the chat is open beside them, and otherwise in the
    /// middle.
    /// </summary>
    [Needed]
    public Widget m_vWays = null!;

    [Needed]
    public ItemHeading m_vItemCtrl = null!;

    /// <summary>Shows how the last attempt has changed the item.</summary>
    [Needed]
    public ChangeSheet m_vSheet = null!;

    /// <summary>The item's reinforcement, such as "+7".</summary>
    [Needed]
    public Label m_vGradeLabel = null!;

    /// <summary>Number of steps that the last attempt has changed. Hidden if it has changed nothing.</summary>
    [Needed]
    public Label m_vAfterGradeLabel = null!;

    /// <summary>Flash after an attempt. It calls <see cref="EnableEffectSub"/> when it ends.</summary>
    [Needed]
    public FadeTween m_vEffect = null!;

    /// <summary>
    /// Effects at the item after an attempt: [0] success, [1] failure. They play whenever they appear.
    /// </summary>
    public SceneObject[] m_vResults = [];

    /// <summary>
    /// A sign that sometimes appears over the item. It means nothing, but players like to read something into it.
    /// </summary>
    [Needed]
    public Sprite m_vHiddenMark = null!;

    /// <summary>
    /// Tickets that are needed: [0] and [1] for the normal way, [2] for premium, [3] for <see cref="back"/>.
    /// </summary>
    [Needed]
    public NeedCounter[] m_vTickets = [];

    /// <summary>Button for the normal way, which also costs gold.</summary>
    [Needed]
    public PriceButton m_vNormalBtn = null!;

    /// <summary>Chance of each <see cref="KQ_ReinforceCostType"/>.</summary>
    [Needed]
    public Label[] m_vChances = [];

    /// <summary>What a failure costs in each way, or why the player cannot use it.</summary>
    [Needed]
    public Label[] m_vRisks = [];

    /// <summary>Start button of each way.</summary>
    [Needed]
    public Button[] m_vStarts = [];

    // Seconds that have passed until the next sign may appear.
    private float m_fSignTime;

    /// <summary>The item to reinforce.</summary>
    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    /// <summary>Row of the item's next step. Null if the item has reached the last one.</summary>
    [NotContent]
    public KQ_ReinforceData? a_vDATA { get; private set; }

    /// <summary>The way that the player has used last.</summary>
    [NotContent]
    public KQ_ReinforceCostType a_eCostType { get; private set; }

    void ISmithyPanel.PlayResult() => OnItemReinforceFinished();

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetCost();

    /// <summary>Shows the item, the prices and the result of the last attempt.</summary>
    /// <param name="bEffect">True to play a flash, after which the result is shown as a counting number.</param>
    /// <param name="iChange">Number of steps that the last attempt has changed, or 0.</param>
    public void ResetINFO(bool bEffect, int iChange)
    {
        if (a_vItem is not { a_vItemData: not null } vItem)
            return;

        ResetItemINFO(vItem, iChange);
        ResetResources(vItem, iChange);
        ResetCost();
        m_vResults.HideAll();
        if (!bEffect)
            return;

        EnableEffect();
        m_vResults.ShowOnly(iChange > 0 ? 0 : 1);
    }

    /// <summary>Shows what the next step costs, and the chance and risk of each way.</summary>
    public void ResetCost()
    {
        a_vDATA = KQ_ReinforceData.GetData((a_vItem?.a_iReinforce ?? 0) + 1);

        // What the four counters show: two kinds of tickets for the normal way, premium tickets for the premium way,
        // and premium tickets for reforging.
        int[] vNeeded =
        [
            GetPrice(normal, KQ_ResourceType.ticket_B),
            GetPrice(normal, KQ_ResourceType.ticket_C),
            GetPrice(premium, KQ_ResourceType.ticket_P),
            GetPrice(back, KQ_ResourceType.ticket_P),
        ];
        for (var i = 0; i < m_vTickets.Length; i++)
            m_vTickets[i].Show(vNeeded[i]);

        m_vNormalBtn.Show(GetPrice(normal, KQ_ResourceType.gold));
        foreach (var eType in Enum.GetValues<KQ_ReinforceCostType>())
            ShowChanceAndRisk(eType);
    }

    /// <summary>Returns how much of a resource the next step costs in a way, or 0 if there is no next step.</summary>
    private int GetPrice(KQ_ReinforceCostType eType, KQ_ResourceType eResource) =>
        a_vDATA is { } vNext
            ? Reinforcement.GetPrice(eType, vNext).Single(vPrice => vPrice.Type == eResource).Amount
            : 0;

    /// <summary>Called by the start buttons. Asks whether to start, or tells the player why they can't.</summary>
    /// <param name="vCtrl">Its index is the <see cref="KQ_ReinforceCostType"/>.</param>
    public void OnClickReinforceStart(KQ_IndexCtrl? vCtrl)
    {
        if (!vCtrl.Exists() || a_vItem == null)
            return;

        var eType = (KQ_ReinforceCostType)vCtrl.a_iIndex;
        var vObstacle = FindObstacle(eType);
        if (vObstacle == null)
            Confirm(eType);
        else
            Explain(vObstacle);
    }

    /// <summary>
    /// Tells the player why they can't reinforce the item. Offers to open the shop if it sells what is missing.
    /// </summary>
    private void Explain(Obstacle vObstacle)
    {
        var strMessage = Localization.Get(vObstacle.MessageKey);
        if (vObstacle.Shop is { } eShop)
            SmithyTexts.Ask(strMessage, CreateEventDelegate(this, nameof(MoveShop), eShop));
        else
            SmithyTexts.Refuse(strMessage);
    }

    /// <summary>Tries to reinforce the item. The input is off until the result has been shown.</summary>
    /// <param name="iType">The <see cref="KQ_ReinforceCostType"/>.</param>
    public void OnItemReinforceStartBtnClick(int iType)
    {
        if (a_vItem == null || CurrentScreen is not { } vScreen)
            return;

        a_eCostType = (KQ_ReinforceCostType)iType;

        // When the reply has come, a popup shows these values and the new step.
        vScreen.a_vDirectValueData.a_lBeforeValue = a_vItem.a_iReinforce;
        vScreen.a_vDirectValueData.a_strKey = "text_key_ui_inven_smith_menu_reinforce";

        // Hide the sign that may have appeared over the item.
        OnDefaultHiddenEffect();
        var (iTicket1, iTicket2, btReforge) = Reinforcement.GetTicketParameters(a_eCostType);
        vScreen.StartWithInputLocked(Account.DoAPI_REINFORCE(a_vItem.a_lGUID, iTicket1, iTicket2, btReforge));
    }

    /// <summary>Opens a tab of the shop.</summary>
    public void MoveShop(KQ_ShopTabType eType)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eType;
        KQ_InventoryUI.Current?.OnPopupGoShop();
    }

    /// <summary>Plays the flash after an attempt.</summary>
    public void EnableEffect()
    {
        m_vEffect.Owner.SetActive(true);
        m_vEffect.Restart();
    }

    /// <summary>Shows the result as a counting number, but only if the item is not reinforced now.</summary>
    public void CheckEffectSub()
    {
        if (a_vItem?.a_iReinforce <= 0)
            EnableEffectSub();
    }

    /// <summary>
    /// Called when the flash has ended. Shows the result as a counting number, which switches the input on again when
    /// it closes.
    /// </summary>
    public void EnableEffectSub()
    {
        if (a_vItem == null || CurrentScreen is not { } vScreen)
            return;

        vScreen.a_vDirectValueData.a_lAfterValue = a_vItem.a_iReinforce;
        vScreen.AddDirectValueCtrl(KQ_DirectShowType.Reinforce_Direct);
        vScreen.a_vReinforceDirectCtrl?.PlayResultSound();
        vScreen.DestroyUI(vScreen.a_vReinforceDirectCtrl?.Owner);
        if (!vScreen.a_vDirectValueCtrl.Exists())
            vScreen.OnEnableUICamera();
    }

    /// <summary>
    /// Shows a lucky sign over the item at random. The probability is the chance of success of this reinforcement, kept
    /// between two limits from the table. The sign does not change the result.
    /// </summary>
    public void ShowHiddenEffect(KQ_ReinforceData vData)
    {
        if (KQ_FormulaData.GetReinforceHiddenEffectRate() is not [var iLowest, var iHighest, ..])
            return;

        var iRate = Math.Min(Math.Max(vData.a_btRate, iLowest), iHighest);
        var isShown = LocalRandom.Range(0, 100) < iRate;
        if (!isShown)
            return;

        ResetMark();
        m_vHiddenMark.Owner.SetActive(true);
        ItemHeading.PlayTweens(m_vHiddenMark.Owner);
    }

    /// <summary>Hides the sign.</summary>
    public void OnDefaultHiddenEffect()
    {
        m_vHiddenMark.Owner.SetActive(false);
        ItemHeading.ResetTweens(m_vHiddenMark.Owner);
    }

    /// <summary>Opens the list of chances.</summary>
    public void OnClickRatePopup() =>
        CurrentScreen?.AddPopup<KQ_ReinforceRateCtrl>(RatePopup).OrNull()?.ResetLabel(a_vItem?.a_iReinforce ?? 0);

    /// <summary>Shows the result window for an item that has gained a step.</summary>
    public void OnItemReinforceFinished()
    {
        var vBefore = a_vItem?.Copy(vCopy => vCopy.a_iReinforce--);
        KQ_InventoryUI.Current?.OnItemResultPopup(
            vBefore,
            a_vItem,
            bMixCheck: true,
            KQ_InventoryUI.KQ_PopupDetailType.result
        );
        KQ_InventoryUI.Current?.ShowItemResult();
    }

    protected override void OnShown()
    {
        base.OnShown();

        // The time for the next sign does not start at 0, so the first sign comes earlier than the others.
        m_fSignTime = KQ_FormulaData.GetReinforceHiddenEffectTime(iSelect: 0);
        OnDefaultHiddenEffect();
        OpenChat();
    }

    private void OpenChat()
    {
        if (CurrentScreen is not { a_vChattingCTRL: null } vScreen)
            return;

        vScreen.OpenChattingCTRL();
        vScreen.a_vChattingCTRL?.ResetExitButton();
        vScreen.a_vChattingCTRL?.MoveBesideMenu(m_vWays.Owner.Parent!);
    }

    protected override void OnHidden()
    {
        base.OnHidden();

        // While the chat shows the search for a player, the first call only closes the search.
        while (CurrentScreen?.a_vChattingCTRL.Exists() == true)
            CurrentScreen.CloseChattingCTRL();
    }

    /// <summary>Makes room for the chat, and lets a sign appear over the item now and then.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        MakeRoomForChat();

        UpdateSign(isResultShown: CurrentScreen?.a_vDirectValueCtrl.Exists() == true);
    }

    /// <summary>
    /// Lets a sign appear over the item again and again while the player can act. The sign means nothing.
    /// </summary>
    /// <param name="isResultShown">True while a result is shown. The timer starts again after that.</param>
    private void UpdateSign(bool isResultShown)
    {
        // After a result, the timer does not start at 0, so the first sign comes earlier than the others.
        var fStartTime = KQ_FormulaData.GetReinforceHiddenEffectTime(iSelect: 0);
        var fInterval = KQ_FormulaData.GetReinforceHiddenEffectTime(iSelect: 1);
        m_fSignTime = isResultShown ? fStartTime : m_fSignTime + Time.Delta;
        if (m_fSignTime <= fInterval || a_vItem == null)
            return;

        m_fSignTime = 0;
        var isInputOn = CurrentScreen?.a_vUICamera.OrNull() is { Enabled: true };
        if (isInputOn && KQ_ReinforceData.GetData(a_vItem.a_iReinforce) is { } vReachedStep)
            ShowHiddenEffect(vReachedStep);
    }

    /// <summary>Moves the ways to the left while the chat is open, and otherwise to the middle.</summary>
    private void MakeRoomForChat()
    {
        var isChatOpen = CurrentScreen?.a_vChattingCTRL.Exists() == true;
        var vAnchor = new Vector2(isChatOpen ? 0 : 0.5f, 0.5f);
        if (m_vWays.Anchor == vAnchor)
            return;

        m_vWays.Anchor = vAnchor;
        m_vWays.UpdateAnchor();
    }

    /// <summary>Shows the item, its reinforcement, and how many steps the last attempt has changed.</summary>
    private void ResetItemINFO(KQ_GearItem vItem, int iChange)
    {
        m_vItemCtrl.Show(vItem);
        m_vItemCtrl.m_vItemName.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vItem.a_eGrade));
        m_vGradeLabel.Text = KQ_UIBase.ResetReinforceColor(vItem.a_iReinforce, bRound: false);
        m_vAfterGradeLabel.Owner.SetActive(iChange != 0);
        m_vAfterGradeLabel.Text = iChange < 0 ? $"{iChange}" : $"+{iChange}";
        m_vAfterGradeLabel.Colour = Theme.Colours[iChange < 0 ? "danger" : "success"];
    }

    /// <summary>Compares the item with what it was before the last attempt.</summary>
    private void ResetResources(KQ_GearItem vItem, int iChange)
    {
        var vBefore = vItem.Copy(vCopy => vCopy.a_iReinforce -= iChange);
        ResetLeftINFO(vBefore, vItem);
    }

    private void ResetLeftINFO(KQ_GearItem vBefore, KQ_GearItem vItem)
    {
        m_vSheet.Clear();
        ResetStatINFO(vBefore, vItem);
        ResetOptionINFO(vBefore, vItem);
    }

    private void ResetStatINFO(KQ_GearItem vBefore, KQ_GearItem vItem) => m_vSheet.AddStats(vBefore, vItem);

    private void ResetOptionINFO(KQ_GearItem vBefore, KQ_GearItem vItem) => m_vSheet.AddOptions(vBefore, vItem);

    /// <summary>
    /// Asks whether to reinforce the item. If the player has said that they do not want to be asked again, starts at
    /// once.
    /// </summary>
    /// <param name="eType">How the player pays.</param>
    private void Confirm(KQ_ReinforceCostType eType)
    {
        if (HasAgreedTo(eType))
        {
            OnItemReinforceStartBtnClick((int)eType);
            return;
        }

        var strQuestionKEY = eType == back ? "text_key_ui_ask_reinforce1" : "text_key_ui_ask_reinforce0";
        var onYes = CreateEventDelegate(this, nameof(OnItemReinforceStartBtnClick), (int)eType);
        var vBox = SmithyTexts.Ask(Localization.Get(strQuestionKEY), onYes);
        vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.EnableDoNotSeeAgain((int)eType);
    }

    /// <summary>True if the player has ticked "Don't ask again" for this way.</summary>
    private static bool HasAgreedTo(KQ_ReinforceCostType eType)
    {
        var vOptions = KQ_ResMGR.a_inst;
        var btDoNotAsk = eType switch
        {
            normal => vOptions.a_btReinforce_Normal,
            premium => vOptions.a_btReinforce_Premium,
            _ => vOptions.a_btReinforce_Back,
        };
        return btDoNotAsk != 0;
    }

    /// <summary>Shows the chance and the risk of a way, or why the player cannot use it.</summary>
    private void ShowChanceAndRisk(KQ_ReinforceCostType eType)
    {
        var iType = (int)eType;
        var vObstacle = FindObstacle(eType);
        m_vChances[iType].Text = GetChanceText(eType, vObstacle);

        // Risky means that a failure costs a reinforcement level.
        var isRisky = eType == normal && a_vItem?.a_iReinforce >= Reinforcement.FirstRiskyStep;
        var strRiskKEY = isRisky ? "text_key_smith_risk_step" : RiskKeys[iType];
        ResetFormatKEY(m_vRisks[iType], vObstacle?.ReasonKey ?? strRiskKEY, vObstacle?.Grade);
        m_vRisks[iType].Colour = Theme.Colours[vObstacle != null || isRisky ? "danger" : "text2"];
        StyleStartButton(eType, isUsable: vObstacle == null);
    }

    /// <summary>
    /// Makes the start button of a way look disabled if the player cannot use it. A click still tells them the reason.
    /// </summary>
    private void StyleStartButton(KQ_ReinforceCostType eType, bool isUsable)
    {
        var vButton = m_vStarts[(int)eType];
        var strUsableStyle = eType == normal ? "primary" : "secondary";
        vButton.Restyle(isUsable ? strUsableStyle : "barred");

        // The style "barred" removes the shortcut key.
        vButton.Shortcut = eType == normal ? Key.Enter : Key.None;
    }

    /// <summary>
    /// Returns the chance as text. It is also shown if the player only cannot pay, because they can buy what is
    /// missing.
    /// </summary>
    private string GetChanceText(KQ_ReinforceCostType eType, Obstacle? vObstacle)
    {
        var isImpossible = vObstacle is { IsLackOfResource: false };
        if (a_vDATA == null || isImpossible)
            return TextFormatter.NoValue;

        return eType == back ? $"±{Reinforcement.MaxReforgeSteps}" : $"{Reinforcement.GetChance(eType, a_vDATA)}%";
    }

    /// <summary>Returns why the player cannot reinforce the item now, or null if they can.</summary>
    /// <param name="eType">How the player wants to pay.</param>
    private Obstacle? FindObstacle(KQ_ReinforceCostType eType)
    {
        if (a_vItem is not { } vItem || a_vDATA is not { } vNext)
            return new("text_key_ui_max_reinforce_state");

        var isReforging = eType == KQ_ReinforceCostType.back;
        if (isReforging && vItem.a_iReinforce == 0)
            return new("text_key_ui_disable_reinforce_cleaning");

        if (eType == normal && !Reinforcement.HasGradeFor(vItem, vNext))
        {
            var strGradeKEY = KQ_ItemCtrl.GetGradeName((KQ_ItemGradeType)vNext.a_btMinGrade);
            return new(vNext.a_strErrorMSG, "text_key_smith_needs_grade") { Grade = new LocalizedText(strGradeKEY) };
        }

        foreach (var (eResource, iAmount) in Reinforcement.GetPrice(eType, vNext))
        {
            if (Account.GetResources(eResource) < iAmount)
                return CreateObstacle(eResource);
        }

        var isPremiumOnly = vNext.a_btPremium == 1;
        return eType == normal && isPremiumOnly ? new("text_key_ui_enable_premium") : null;
    }

    /// <summary>Describes that the player has not enough of a resource.</summary>
    private static Obstacle CreateObstacle(KQ_ResourceType eResource) =>
        eResource switch
        {
            KQ_ResourceType.ticket_B => new("text_key_ui_not_enough_ticketB") { IsLackOfResource = true },
            KQ_ResourceType.ticket_C => new("text_key_ui_not_enough_ticketC") { IsLackOfResource = true },
            KQ_ResourceType.gold => new("text_key_ui_not_enough_gold", "text_key_error_gold_shortage")
            {
                IsLackOfResource = true,
                Shop = KQ_ShopTabType.package,
            },
            _ => new("text_key_ui_not_enough_ticketP", "text_key_smith_lacks_ticket_p")
            {
                IsLackOfResource = true,
                Shop = KQ_ShopTabType.upgrade_stone,
            },
        };

    /// <summary>Chooses a random sign from the symbols of guilds.</summary>
    private void ResetMark()
    {
        var vMarks = KQ_GuildChartDataMgr.m_dicSymbolDATA.GetValueOrDefault(KQ_GuildSymbolPartType.Mark);
        if (vMarks is not { Count: > 0 })
            return;

        // The last symbol is never chosen.
        var iMark = LocalRandom.Range(0, vMarks.Count - 1);
        if (vMarks[iMark] is KQ_GuildSymbolMarkData vMark)
            m_vHiddenMark.SpriteName = vMark.a_strMarkSpriteName;
    }

    /// <summary>A reason why the player cannot reinforce the item in one of the ways.</summary>
    /// <param name="MessageKey">Text key of the message that a click on the start button shows.</param>
    /// <param name="ReasonKey">Text key of the reason that the panel shows.</param>
    private sealed record Obstacle(string MessageKey, string ReasonKey)
    {
        public Obstacle(string strKEY)
            : this(strKEY, strKEY) { }

        /// <summary>True if the player only lacks gold or tickets. The panel still shows the chance then.</summary>
        public bool IsLackOfResource { get; init; }

        /// <summary>The grade that the item needs, as argument for the reason.</summary>
        public LocalizedText? Grade { get; init; }

        /// <summary>The tab of the shop that sells what is missing. The message then asks whether to open it.</summary>
        public KQ_ShopTabType? Shop { get; init; }
    }
}
