using static Orvane.Game.KQ_ShopGoodsType;

namespace Orvane.Game;

/// <summary>
/// Base class of the arena's menus. It shows the player's league, rank and record, the price and rewards of a match,
/// and the rankings, and starts the search for an opponent.
/// </summary>
public abstract partial class ArenaMenu : DungeonMenu
{
    /// <summary>Contains the player's league, rank and record. Shown when they have been loaded.</summary>
    [Needed]
    public SceneObject m_vStanding = null!;

    [Needed]
    public Sprite m_vTierIcon = null!,
        m_vRewardTypeIcon = null!;

    [Needed]
    public Label m_vTierName = null!,
        m_vTotalBattlePointValue = null!,
        m_vRecordValue = null!,
        m_vConsecutiveValue = null!;

    /// <summary>Rank, and the weekly reward that belongs to it.</summary>
    [Needed]
    public Label m_vRank = null!,
        m_vRewardValue = null!;

    /// <summary>What a defeat brings. A victory brings twice as much.</summary>
    [Needed]
    public Label m_vFixedRewardArenaPoint = null!,
        m_vFixedRewardFamePoint = null!,
        m_vFixedRewardPotion = null!;

    /// <summary>Price in odin of a premium match.</summary>
    [Needed]
    public Label m_vPremiumOdinCost = null!;

    /// <summary>
    /// Check mark of the option to pay with odin for higher rewards, and the effect while it applies.
    /// </summary>
    [Needed]
    public SceneObject m_vPremiumBattleCheck = null!,
        m_vPremiumBattleEffect = null!;
    public ScaleTween[] m_vPremiumIconTweenScale = [];

    [Needed]
    public PriceButton m_vStartButton = null!;

    /// <summary>Shown in place of the start button during a search. Contains the cancel button.</summary>
    [Needed]
    public SceneObject m_vMatchWait = null!;

    /// <summary>Number of the setting "do not show again" that belongs to the premium message.</summary>
    private const int DoNotSeeAgainOfArena = 3;

    private Callback? m_vCloseDelegate;
    private Callback? m_vTutorialEnd;
    private bool m_isTutorial;

    /// <summary>Whether the player pays the next match with odin.</summary>
    private bool m_bPaysWithOdin;

    /// <summary>Whether the next match is that of the tutorial.</summary>
    [NotContent]
    public bool IsTutorial
    {
        set => m_isTutorial = value;
    }

    /// <summary>Runs once, before the stage of the next match is loaded.</summary>
    [NotContent]
    public Callback? a_vTutorialEnd
    {
        set => m_vTutorialEnd = value;
    }

    public ArenaMatching Matching => field ??= new(ShowMatching, ArenaStart);

    [TextKey]
    protected override string HelpUrlKey => "text_key_url_arena_explanation";

    private static KQ_ResMGR Settings => KQ_ResMGR.a_inst;

    /// <summary>Whether the player has chosen to pay with odin for higher rewards.</summary>
    private static bool HasChosenPremium => Settings.a_eArenaPremiumType == KQ_ShopPriceType.odin;

    /// <summary>Opens the menu. League and rankings are hidden until the town has loaded them.</summary>
    /// <param name="vMainChar">Not needed: the menu shows the account's current hero.</param>
    public virtual void InitRequestArenaDATA(KQ_CharacterCtrl? vMainChar, Callback? onClose)
    {
        // Switch the input on again, because a tutorial that walks the hero to a menu switches it off.
        CurrentScreen?.OnEnableUICamera();
        m_vCloseDelegate = onClose;

        // A tutorial that is due sets these two fields again before its match.
        m_isTutorial = false;
        m_vTutorialEnd = null;

        // Don't show the rankings and the league of the last visit.
        ClearItem();
        m_vStanding.SetActive(false);

        m_vNpcDialogue.Begin();
        ResetFixedRewardData();
        Owner.SetActive(true);
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Arena);
        ShowHelpOnFirstVisit(KQ_ExplanatinTYPE.Arena, bSeen: Settings.a_CheckArenaExplanation, markSeen: vSettings =>
            vSettings.a_CheckArenaExplanation = true
        );
    }

    public bool IsMatching() => Matching.IsWaiting;

    /// <summary>
    /// Shows the player's league, rank and record, the weekly reward that they would get now, and what the next match
    /// costs and brings.
    /// </summary>
    public virtual void ResetArenaPrepare()
    {
        var vHero = Hero;
        if (vHero == null)
            return;

        m_vStanding.SetActive(true);
        ArenaLeagues.Show(vHero.a_eArenaleague, m_vTierIcon, m_vTierName);
        m_vTotalBattlePointValue.SetFormat(PlainValueKey, vHero.a_iArenaPoint);
        int iVictories = vHero.a_iArenaRecord[0];
        int iDefeats = vHero.a_iArenaRecord[1];
        int iWinningStreak = vHero.a_iArenaRecord[2];
        m_vRecordValue.SetFormat("text_key_ui_format_win_lose", iVictories, iDefeats);
        m_vConsecutiveValue.SetFormat(PlainValueKey, iWinningStreak);
        m_vRank.SetFormat(PlainValueKey, vHero.a_iArenaRanking > 0 ? vHero.a_iArenaRanking : TextFormatter.NoValue);
        ShowRating(m_vMyGrade, vHero.a_vAverageRating);

        var vReward = FindWeeklyReward(vHero);
        m_vRewardTypeIcon.SpriteName = ArenaLeagues.IconOf(vReward);
        ResetReward(vReward?.Amount ?? 0);
        ResetFixedRewardData();
    }

    /// <summary>
    /// Returns the weekly reward for the hero's rank in the league. A hero who has not fought this week has no grade
    /// yet, so the menu shows the lowest reward, which the first match brings.
    /// </summary>
    private static KQ_1vs1ArenaRewardData? FindWeeklyReward(KQ_CharacterDB vHero)
    {
        var vRewards = KQ_1vs1ArenaRewardData.GetDATA(vHero.a_eArenaleague) ?? [];
        int iGrade = (int)vHero.a_eArenaRewardGrade;
        if (iGrade == 0)
            iGrade = vRewards.Length;

        return vRewards.ElementAtOrDefault(iGrade - 1);
    }

    public override void Redraw()
    {
        if (m_vStanding.Active)
            ResetArenaPrepare();
        else if (!Matching.IsBusy)
            ResetFixedRewardData();
    }

    /// <summary>Shows the rewards for a defeat, and the price of the next match on the start button.</summary>
    public void ResetFixedRewardData()
    {
        // A match costs an arena key or odin. Players without a key pay with odin, even if they have not chosen that.
        m_bPaysWithOdin = ArenaMatching.UseOdin();
        ShowDefeatRewards();
        m_vPremiumOdinCost.SetFormat(AmountFormatKey, ArenaMatching.PriceOf(KQ_ShopPriceType.odin));
        m_vPremiumBattleEffect.SetActive(m_bPaysWithOdin);
        m_vPremiumBattleCheck.SetActive(HasChosenPremium);
        ResetPriceCheck();
    }

    private void ShowDefeatRewards()
    {
        var eFee = m_bPaysWithOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        ResetWealth(m_vFixedRewardArenaPoint, ArenaMatching.DefeatRewardOf(eFee, ArenaPoint));
        ResetWealth(m_vFixedRewardFamePoint, ArenaMatching.DefeatRewardOf(eFee, FamePoint));
        ResetWealth(m_vFixedRewardPotion, ArenaMatching.DefeatRewardOf(eFee, potion));
    }

    /// <summary>Shows the price on the start button.</summary>
    public void ResetPriceCheck()
    {
        var iPrice = ArenaMatching.PriceOf(m_bPaysWithOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey);
        m_vStartButton.m_eResource = m_bPaysWithOdin ? KQ_ResourceType.odin : KQ_ResourceType.arena_key;
        m_vStartButton.Show(iPrice);
    }

    /// <summary>
    /// Turns the option to pay with odin on or off. Before it is turned on, a message explains it, until the player has
    /// ticked "Don't show this again".
    /// </summary>
    public void OnClickPremiumBattle()
    {
        bool bNeedsMessage = !HasChosenPremium && !Settings.a_bArenaDoNotSeeAgain;
        if (!bNeedsMessage)
        {
            AcceptPremiumBattle(!HasChosenPremium);
            return;
        }

        m_vRequestMsgUI = CurrentScreen?.MessageBox(
            KQ_MBType.OneButton,
            Localization.Get("text_key_premium_battle_warning"),
            [m_strOkKEY],
            [
                [CreateEventDelegate(this, nameof(AcceptPremiumBattle), true)],
            ]
        );
        m_vRequestMsgUI.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.EnableDoNotSeeAgain(DoNotSeeAgainOfArena);
    }

    public void AcceptPremiumBattle(bool bOn)
    {
        Settings.a_eArenaPremiumType = bOn ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        Settings.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        ResetFixedRewardData();
        Array.ForEach(m_vPremiumIconTweenScale, vTween => vTween.Restart());
    }

    /// <summary>Starts a search, or the match of the tutorial.</summary>
    public void OnClickStart()
    {
        if (m_isTutorial)
            StartArenaPayment();
        else if (ArenaMatching.UseOdin())
            OnStartUseOdin();
        else
            OnStartUseKEY();
    }

    public void OnStartUseKEY()
    {
        if (CanEnter())
            CurrentScreen?.Start(Matching.CheckArenaFee(ArenaMatching.KeyFee));
    }

    /// <summary>
    /// Starts a search that is paid with odin. If the player has too little, offers to open the shop.
    /// </summary>
    public void OnStartUseOdin()
    {
        if (!CanEnter())
            return;

        bool bCanPay = Account.a_lOdin >= ArenaMatching.PriceOf(KQ_ShopPriceType.odin);
        if (bCanPay)
        {
            CurrentScreen?.Start(Matching.CheckArenaFee(ArenaMatching.OdinFee));
            return;
        }

        var onOpenShop = CreateEventDelegate(CurrentScreen?.a_vTopMenu, nameof(KQ_TopMenuCtrl.OnOpenShopOdin));
        AskToConfirm(Localization.Get("text_key_ui_warning_go_shop"), onOpenShop);
    }

    public void StartArenaPayment() => Matching.StartTutorial();

    /// <summary>Loads the stage when the match has been paid.</summary>
    public void ArenaStart()
    {
        ExecDelegate(m_vTutorialEnd);
        m_isTutorial = false;
        m_vTutorialEnd = null;
        m_vStageCtrl.LoadStage(ArenaMatching.StageID);
    }

    public void CancelArenaMatch() => Matching.CancelArenaMatch();

    public void OnClick_ArenaInfo() => OpenHelpPage();

    /// <summary>
    /// Closes the open message or, if there is none, this menu. A search goes on behind the closed menu.
    /// </summary>
    public virtual void OnClose()
    {
        bool bMessageClosed = CloseMessage();
        if (bMessageClosed || m_vCloseDelegate == null)
            return;

        // With this callback, the town closes the menu.
        ExecDelegate(m_vCloseDelegate);
        ClearItem();

        // The town shows a menu again when a player's profile closes. That must not be this menu any more.
        Town?.a_iCurrentHideIndex = KQ_SquareUI.NoMenu;

        // The player may think that closing the menu has cancelled the search.
        if (Matching.GoesOn)
            CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_arena_goes_on"));
    }

    protected abstract void ResetReward(long lAmount);

    private bool CanEnter()
    {
        var vStage = Hero?.GetStageDB(ArenaMatching.StageID)?.a_vStageData;
        return vStage != null && IsRequiredStageClear(vStage);
    }

    private void ShowMatching(bool bWaiting)
    {
        m_vMatchWait.SetActive(bWaiting);
        m_vStartButton.Owner.SetActive(!bWaiting);
        ResetPriceCheck();
    }
}
