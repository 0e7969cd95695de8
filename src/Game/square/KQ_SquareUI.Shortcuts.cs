namespace Orvane.Game;

// The buttons that lead to other features: mercenaries and their training, friends, guild, forum and chat.
public partial class KQ_SquareUI
{
    /// <summary>By <see cref="MercenaryButtonType"/>.</summary>
    public SceneObject?[]? m_vMercenaryBTNs;

    /// <summary>Its tweens bring it in for a mercenary.</summary>
    public SceneObject? m_vMiniGameBTN;

    /// <summary>Carries the last lines of the chat.</summary>
    public SceneObject? m_vChatPreview;

    private KQ_FriendScreenCtrl? m_vFriendScreen;

    public enum MercenaryButtonType
    {
        OFF,
        ON,
        Count,
    }

    public KQ_FriendScreenCtrl? a_vFriendScreen => m_vFriendScreen.OrNull();

    private KQ_ChatPreViewCtrl? ChatPreview =>
        m_vChatPreview.OrNull()?.Find<KQ_ChatPreViewCtrl>(alsoInactive: true).OrNull();

    public void InitMercenaryInvite()
    {
        ResetMercenaryBTNs(KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None);
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
    }

    public void ResetMercenaryBTNs(bool bRegistered)
    {
        m_vMercenaryBTNs.ShowOnly((int)(bRegistered ? MercenaryButtonType.ON : MercenaryButtonType.OFF));
        m_vMiniGameBTN.OrNull()?.SetActive(bRegistered);
        PlayTweens(m_vMiniGameBTN, bRegistered);
    }

    public void OnButtonStartMercenary() => OpenMercenaryRegisterMenu();

    public void OnButtonStopMercenary() => OpenMercenaryResult();

    public override void ExecMercenary(KQ_MercenaryType eType)
    {
        base.ExecMercenary(eType);
        KQ_ResMGR.a_inst.InitMercenaryDATA(eType);
        ResetMercenaryBTNs(eType != KQ_MercenaryType.None);

        // The group has folded while he read the menu, and would hide what has changed in it.
        FoldRightGroup(false);
    }

    public override void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle)
    {
        if (
            Account.GetCharacterDB() is not { } vHero
            || m_vMainChar.OrNull()?.a_vDynamicGaugeCtrl.OrNull() is not { } vPlate
        )
        {
            return;
        }

        var bChanged = true;
        var strTitleKEY = vHero.GetCurrentTitle(ref bChanged, vTitle);
        vPlate.ResetMercenaryTitle(strTitleKEY);
        if (bChanged)
            SendCC_MERCENARY_TITLE(strTitleKEY);
    }

    public void OnMiniGame()
    {
        if (
            m_vMiniGameCtrl.Exists() || AddPopup<KQ_MiniGameCtrl>(KQ_Constant.m_strMiniGameUI).OrNull() is not { } vGame
        )
        {
            return;
        }

        m_vMiniGameCtrl = vGame;
        Show(KQ_SquareUIGroupType.btn_subjugate_reward, false);
        Show(KQ_SquareUIGroupType.btn_battlefield_reward, false);
        ChatPreview.OrNull()?.OnMiniGame();
        UserinfoLayer(true);
        vGame.ResetCTRL();
    }

    public void CloseMiniGame()
    {
        UpdatePlunderShortCut();
        ResetStatusIcons();
        UserinfoLayer(false);
    }

    public void OpenFriendScreenButtonSet()
    {
        if (
            m_vFriendScreen.Exists()
            || AddPopup<KQ_FriendScreenCtrl>(KQ_Constant.m_strFriendScreenPopupUI).OrNull() is not { } vScreen
        )
        {
            return;
        }

        m_vFriendScreen = vScreen;
        vScreen.a_vCloseDelegate = CreateEventDelegate(this, nameof(FriendScreenEnd));
        SetBarStyle(KQ_MenuStyle.Friend);
    }

    public void FriendScreenEnd()
    {
        ClosePopup(ref m_vFriendScreen);
        FitToMenu();
    }

    public void OnGotoGuild() => KQ_GuildChartDataMgr.m_eShowInnerFrame = KQ_GuildInnerFrameKind.Search;

    public void OnGotoGuildTerritory() => KQ_GuildChartDataMgr.m_eShowInnerFrame = KQ_GuildInnerFrameKind.Battle;

    public override void ResetGuildInfo()
    {
        base.ResetGuildInfo();
        if (m_vRankingCTRL.OrNull() is { Owner.Active: true } vRanking)
            vRanking.TryResetGuildRanking();
    }

    public void OpenNaverCafe() => Device.Current.Forum.Open(ForumPage.Home);

    public void OpenNaverCafe_Notice() => Device.Current.Forum.Open(ForumPage.Notices);

    public void OpenNaverCafe_Event() => Device.Current.Forum.Open(ForumPage.Events);

    public void OpenNaverCafe_Menu() => Device.Current.Forum.Open(ForumPage.Menu);

    public void OpenOption() => OpenOptionSettingMenu();

    public void OpenContentsMovePopup()
    {
        ClosePopup(ref m_vContentsMovePopupCtrl);
        m_vContentsMovePopupCtrl = AddPopup<KQ_ContentsMovePopupCtrl>(KQ_Constant.m_strContentsMovePopupUI);
        m_vContentsMovePopupCtrl.OrNull()?.Activate();
    }

    public void InitChatPreView() => ChatPreview.OrNull()?.Redraw();

    public void UpdatePlunderShortCut() => ChatPreview.OrNull()?.UpdatePlunderShortCut();
}
