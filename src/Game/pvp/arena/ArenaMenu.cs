using static Orvane.Game.KQ_ShopGoodsType;

namespace Orvane.Game;

/// <summary>What the two windows before a match have in common: the standing, the fee and the search.</summary>
public abstract partial class ArenaMenu : DungeonMenu
{
    /// <summary>Appears when the standing has come.</summary>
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

    [Needed]
    public Label m_vRank = null!,
        m_vRewardValue = null!;

    [Needed]
    public Label m_vFixedRewardArenaPoint = null!,
        m_vFixedRewardFamePoint = null!,
        m_vFixedRewardPotion = null!;

    [Needed]
    public Label m_vPremiumOdinCost = null!;

    [Needed]
    public SceneObject m_vPremiumBattleCheck = null!,
        m_vPremiumBattleEffect = null!;
    public ScaleTween[] m_vPremiumIconTweenScale = [];

    [Needed]
    public PriceButton m_vStartButton = null!;

    /// <summary>Stands in the start button's place, and carries Cancel.</summary>
    [Needed]
    public SceneObject m_vMatchWait = null!;

    private const int DoNotSeeAgainOfArena = 3;

    private Callback? m_vCloseDelegate,
        m_vTutorialEnd;
    private bool m_isTutorial;
    private bool m_bShowsOdin;

    /// <summary>Whether the next start is paid in the tutorial's form.</summary>
    [NotContent]
    public bool IsTutorial
    {
        set => m_isTutorial = value;
    }

    /// <summary>Runs once, before the stage loads.</summary>
    [NotContent]
    public Callback? a_vTutorialEnd
    {
        set => m_vTutorialEnd = value;
    }

    public ArenaMatching Matching => field ??= new(ShowMatching, ArenaStart);

    [TextKey]
    protected override string HelpUrlKey => "text_key_url_arena_explanation";

    protected override string HelpPicture => "picture_free_fight";

    private static KQ_ResMGR Settings => KQ_ResMGR.a_inst;

    private static bool IsPremium => Settings.a_eArenaPremiumType == KQ_ShopPriceType.odin;

    public virtual void InitRequestArenaDATA(KQ_CharacterCtrl? vMainChar, Callback? onClose)
    {
        CurrentScreen?.OnEnableUICamera();
        (m_vCloseDelegate, m_vTutorialEnd, m_isTutorial) = (onClose, null, false);
        ClearItem();
        m_vStanding.SetActive(false);
        m_vNpcDialogue.Begin();
        ResetFixedRewardData();
        Owner.SetActive(true);
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Arena);
        ShowHelpOnFirstVisit(KQ_ExplanatinTYPE.Arena, Settings.a_CheckArenaExplanation, vRes =>
            vRes.a_CheckArenaExplanation = true
        );
    }

    public bool IsMatching() => Matching.IsWaiting;

    public virtual void ResetArenaPrepare()
    {
        if (Hero is not { } vHero)
            return;

        m_vStanding.SetActive(true);
        ArenaLeagues.Show(vHero.a_eArenaleague, m_vTierIcon, m_vTierName);
        ResetWealth(m_vTotalBattlePointValue, vHero.a_iArenaPoint);
        m_vRecordValue.SetFormat("text_key_ui_format_win_lose", vHero.a_iArenaRecord[0], vHero.a_iArenaRecord[1]);
        m_vConsecutiveValue.SetFormat(m_strValueKEY, vHero.a_iArenaRecord[2]);
        m_vRank.SetFormat(m_strValueKEY, vHero.a_iArenaRanking > 0 ? vHero.a_iArenaRanking : TextFormatter.None);
        ShowRating(m_vMyGrade, vHero.a_vAverageRating);

        // Who has not fought this week is shown the least that a match would bring him.
        var vRewards = KQ_1vs1ArenaRewardData.GetDATA(vHero.a_eArenaleague) ?? [];
        var vReward = vRewards.ElementAtOrDefault(
            (vHero.a_eArenaRewardGrade == 0 ? vRewards.Length : (int)vHero.a_eArenaRewardGrade) - 1
        );
        m_vRewardTypeIcon.SpriteName = ArenaLeagues.IconOf(vReward);
        ResetReward(vReward?.Amount ?? 0);
        ResetFixedRewardData();
    }

    public override void Redraw()
    {
        if (m_vStanding.Active)
            ResetArenaPrepare();
        else if (!Matching.IsBusy)
            ResetFixedRewardData();
    }

    public void ResetFixedRewardData()
    {
        // Without a key the match is paid in odin, and the service then pays the premium rewards whatever the tick
        // says.
        var eFee = (m_bShowsOdin = ArenaMatching.UseOdin()) ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        ResetWealth(m_vFixedRewardArenaPoint, ArenaMatching.RewardOf(eFee, ArenaPoint));
        ResetWealth(m_vFixedRewardFamePoint, ArenaMatching.RewardOf(eFee, FamePoint));
        ResetWealth(m_vFixedRewardPotion, ArenaMatching.RewardOf(eFee, potion));
        m_vPremiumOdinCost.SetFormat(AmountFormatKey, KQ_FormulaData.GetArenaPlay_OdinPrice());
        m_vPremiumBattleCheck.SetActive(IsPremium);
        m_vPremiumBattleEffect.SetActive(m_bShowsOdin);
        ResetPriceCheck();
    }

    public void ResetPriceCheck()
    {
        m_vStartButton.m_eResource = m_bShowsOdin ? KQ_ResourceType.odin : KQ_ResourceType.arena_key;
        m_vStartButton.Show(
            m_bShowsOdin
                ? KQ_FormulaData.GetArenaPlay_OdinPrice()
                : KQ_ResourceData.GetData(KQ_ResourceType.arena_key)?.a_iCostCount
        );
    }

    public void OnClickPremiumBattle()
    {
        if (Matching.IsBusy)
            return;

        if (IsPremium || Settings.a_bArenaDoNotSeeAgain)
        {
            AcceptPremiumBattle(!IsPremium);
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
        if (MayEnter())
            CurrentScreen?.Start(Matching.CheckArenaFee(ArenaMatching.KeyFee));
    }

    public void OnStartUseOdin()
    {
        if (!MayEnter())
            return;

        var onToShop = CreateEventDelegate(CurrentScreen?.a_vTopMenu, nameof(KQ_TopMenuCtrl.OnOpenShopOdin));
        if (Account.a_lOdin >= KQ_FormulaData.GetArenaPlay_OdinPrice())
            CurrentScreen?.Start(Matching.CheckArenaFee(ArenaMatching.OdinFee));
        else
            AskToConfirm(Localization.Get("text_key_ui_warning_go_shop"), onToShop);
    }

    public void StartArenaPayment() => Matching.StartTutorial();

    public void ArenaStart()
    {
        ExecDelegate(m_vTutorialEnd);
        (m_isTutorial, m_vTutorialEnd) = (false, null);
        m_vStageCtrl.LoadStage(ArenaMatching.StageID);
    }

    public void CancelArenaMatch() => Matching.CancelArenaMatch();

    public void OnClick_ArenaInfo() => OpenHelpPage();

    /// <summary>Closes what lies on top first. A search goes on.</summary>
    public virtual void OnClose()
    {
        if (CloseMessage() || m_vCloseDelegate == null)
            return;

        ExecDelegate(m_vCloseDelegate);
        ClearItem();
        Town?.a_iCurrentHideIndex = -1;

        // Else he would be taken from the town to a fight that he thinks he has called off.
        if (Matching.GoesOn)
            CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_arena_goes_on"));
    }

    protected abstract void ResetReward(long lAmount);

    private bool MayEnter() =>
        Hero?.GetStageDB(ArenaMatching.StageID)?.a_vStageData is { } vStage && IsRequiredStageClear(vStage);

    private void ShowMatching(bool bWaiting)
    {
        m_vMatchWait.SetActive(bWaiting);
        m_vStartButton.Owner.SetActive(!bWaiting);
        ResetPriceCheck();
    }
}
