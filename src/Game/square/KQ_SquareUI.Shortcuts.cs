namespace Orvane.Game;

// Buttons that lead to other features: mercenaries, the minigame, friends, the guild, the forum and the chat.
public partial class KQ_SquareUI
{
    /// <summary>
    /// Buttons that start and stop the player's work as a mercenary. The index is a <see cref="MercenaryButtonType"/>.
    /// </summary>
    public SceneObject?[]? m_vMercenaryBTNs;

    /// <summary>Button of the minigame. It slides in for players who work as a mercenary.</summary>
    public SceneObject? m_vMiniGameBTN;

    /// <summary>Parent of the preview with the last lines of the chat.</summary>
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

    /// <summary>
    /// Shows whether the player works as a mercenary. They are back in the town, so they follow no host any more.
    /// </summary>
    public void InitMercenaryInvite()
    {
        ResetMercenaryBTNs(KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None);
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
    }

    /// <summary>Shows the buttons for a player who works as a mercenary, or for one who does not.</summary>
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
    }

    /// <summary>
    /// Shows the player's new title above their character, and tells the other players if it has changed.
    /// </summary>
    public override void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle)
    {
        var vHero = Account.GetCharacterDB();
        var vNamePlate = m_vMainChar.OrNull()?.a_vDynamicGaugeCtrl.OrNull();
        if (vHero == null || vNamePlate == null)
            return;

        var (strTitleKEY, bHasChanged) = SaveTitle(vHero, vTitle);
        vNamePlate.ResetMercenaryTitle(strTitleKEY);
        if (bHasChanged)
            SendCC_MERCENARY_TITLE(strTitleKEY);
    }

    /// <summary>Saves the title that the player has chosen. Returns its text key, and whether it is new.</summary>
    private static (string Key, bool HasChanged) SaveTitle(KQ_CharacterDB vHero, KQ_MercenaryTitleData? vChosen)
    {
        var bHasChanged = true;
        var strKey = vHero.GetCurrentTitle(ref bHasChanged, vChosen);
        return (strKey, bHasChanged);
    }

    /// <summary>Opens the minigame and hides the town's buttons.</summary>
    public void OnMiniGame()
    {
        if (m_vMiniGameCtrl.Exists())
            return;

        var vGame = AddPopup<KQ_MiniGameCtrl>(KQ_Constant.m_strMiniGameUI).OrNull();
        if (vGame == null)
            return;

        m_vMiniGameCtrl = vGame;
        ShowPart(KQ_SquareUIGroupType.btn_subjugate_reward, false);
        ShowPart(KQ_SquareUIGroupType.btn_battlefield_reward, false);
        ChatPreview.OrNull()?.OnMiniGame();
        UserinfoLayer(bHidesTown: true);
        vGame.ResetCTRL();
    }

    /// <summary>Shows the town's buttons again after the minigame has closed.</summary>
    public void CloseMiniGame()
    {
        UpdatePlunderShortCut();
        ResetStatusIcons();
        UserinfoLayer(bHidesTown: false);
    }

    /// <summary>Opens the friend window.</summary>
    public void OpenFriendScreenButtonSet()
    {
        if (m_vFriendScreen.Exists())
            return;

        var vScreen = AddPopup<KQ_FriendScreenCtrl>(KQ_Constant.m_strFriendScreenPopupUI).OrNull();
        if (vScreen == null)
            return;

        m_vFriendScreen = vScreen;
        vScreen.a_vCloseDelegate = CreateEventDelegate(this, nameof(FriendScreenEnd));
        SetBarStyle(KQ_MenuStyle.Friend);
    }

    public void FriendScreenEnd()
    {
        ClosePopup(ref m_vFriendScreen);
        UpdateTownForMenu();
    }

    /// <summary>Makes the guild screen open with its first tab. The button then loads that screen.</summary>
    public void OnGotoGuild() => KQ_GuildChartDataMgr.m_eShowInnerFrame = KQ_GuildInnerFrameKind.Search;

    /// <summary>Makes the guild screen open with the tab of the guild wars.</summary>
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
