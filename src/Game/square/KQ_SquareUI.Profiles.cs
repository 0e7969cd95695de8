using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// Shows the profile of another player in place of the town's buttons. When it closes, everything that was open before
// is shown again.
public partial class KQ_SquareUI
{
    /// <summary>Animations that play when a profile opens, and backwards when it closes.</summary>
    public Tween?[]? m_vUserInfoTweener;

    /// <summary>[0] is shown only with a profile, all others only without one.</summary>
    public SceneObject?[]? m_vUserInfoLayer;

    /// <summary>Says that no menu is shown again when a profile closes.</summary>
    internal const int NoMenu = -1;

    // Whether the compass and the challenge were visible before the profile was opened.
    private bool m_bContentsIconCheck;
    private bool m_bChallengeIconCheck;

    // True while a profile is open.
    private bool m_bUserInfoFlag;

    // Name of the player whose profile was opened last.
    private string m_strTargetInfoName = "";

    private int m_iCurrentHideIndex = NoMenu;

    /// <summary>The menu that is shown again when the profile closes, or <see cref="NoMenu"/>.</summary>
    [NotContent]
    public int a_iCurrentHideIndex
    {
        set => m_iCurrentHideIndex = value;
    }

    public bool ShowsProfile => m_bUserInfoFlag;

    /// <summary>Opens the profile of a player in the town at the end of this frame.</summary>
    public void CallUserinfoFunc(KQ_CharacterCtrl? vChar) =>
        Start(InitCharInfo(CreateEventDelegate(this, nameof(UserInfoBEGIN), vChar)));

    public IEnumerator InitCharInfo(Callback? vDelegate)
    {
        yield return Wait.EndOfFrame;
        ExecDelegate(vDelegate);
    }

    /// <summary>
    /// Shows the profile of a player who is in the town. A button lets this player challenge them to a duel.
    /// </summary>
    public void UserInfoBEGIN(KQ_CharacterCtrl? vChar)
    {
        if (vChar.OrNull()?.a_vCharacterDB is not { } vHero || !CanShowProfile())
            return;

        var vGears = new KQ_GearItem?[(int)KQ_EquipPart.count];
        for (var i = 0; i < vGears.Length; i++)
            vGears[i] = vHero.GetGearItem((KQ_EquipPart)i);

        // The profile shows a copy of the hero, and copies are created from the data of a bot.
        var vPlayer = new KQ_BOT
        {
            m_vBotITEMs = vGears,
            m_vBOTSKILLs = [.. vHero.a_dicSKILLs.Values.Select(CopyOf)],
            m_vBOTCOSTUMEs = [.. vHero.a_vCOSTUMEITEMs],
            m_vANCIENTs = [.. vHero.a_dicAncientForce.Values],
            m_lBotExp = vHero.a_lEXP,
            m_eGearSet = vHero.a_eGearSetID,
            m_eBotClassType = BaseClassOf(vHero),
            m_strBotNickName = vChar!.m_strNickName,
            m_strGuildName = vChar.m_strGuildName,
            m_iGuildSymbolID = vChar.m_iGuildSymbolID,
        };
        if (OpenProfile(vPlayer, vChar.a_lUnitID, KQ_MenuStyle.UserInfo, vHide: null))
            a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(true, KQ_DetailInfoUserActionType.DuelPvp);
    }

    /// <summary>
    /// Shows the profile of a player whose hero was loaded from the service. They need not be in the town.
    /// </summary>
    /// <param name="eStyle">
    /// Style of the top bar. It depends on where the profile was opened, and so determines what is shown when it
    /// closes.
    /// </param>
    /// <param name="bShowAction">True if this player can ask the other one for friendship.</param>
    /// <param name="vHide">Window that is hidden while the profile is open.</param>
    public void ShowUserInfo(
        KQ_GearItem?[]? vGEARs,
        KQ_CharSkillBase?[]? vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        long lEXP,
        string strNickName,
        string strGuildName,
        int iGuildSymbolID,
        KQ_GearSetType eGearSet,
        KQ_ClassType eClass,
        KQ_MenuStyle eStyle,
        bool bShowAction,
        SceneObject? vHide
    )
    {
        if (!CanShowProfile())
            return;

        foreach (var vSkill in vSKILLs ?? [])
            vSkill?.a_IsEquip = true;

        var vPlayer = new KQ_BOT
        {
            m_vBotITEMs = vGEARs,
            m_vBOTSKILLs = vSKILLs,
            m_vBOTCOSTUMEs = vCOSTUMEs,
            m_vANCIENTs = vANCIENTs,
            m_lBotExp = lEXP,
            m_eGearSet = eGearSet,
            m_eBotClassType = eClass,
            m_strBotNickName = strNickName,
            m_strGuildName = strGuildName,
            m_iGuildSymbolID = iGuildSymbolID,
        };
        var vCharacterInTown = m_dicCHARs.Values.FirstOrDefault(vChar =>
            vChar.Exists() && vChar != m_vMainChar && vChar.m_strNickName == strNickName
        );
        if (!OpenProfile(vPlayer, vCharacterInTown?.a_lUnitID ?? 0, eStyle, vHide))
            return;

        if (!bShowAction)
            a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.AddFriend);

        // Players in the town can be challenged here, too. Without a mouse, there is no other way, because a character
        // cannot be clicked.
        var bIsInTown = vCharacterInTown.Exists();
        a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(bIsInTown, KQ_DetailInfoUserActionType.DuelPvp);
    }

    /// <summary>Shows the profile of a player whose hero is in a <see cref="KQ_BOT"/>.</summary>
    public void ShowUserInfo(KQ_BOT vWho, string strNickName, KQ_MenuStyle eStyle, SceneObject? vHide) =>
        ShowUserInfo(
            vWho.a_vBotITEMs,
            vWho.a_vBOTSKILLs,
            vWho.a_vBOTCOSTUMEs,
            vWho.a_vANCIENTs,
            vWho.a_lBotExp,
            strNickName,
            vWho.a_strGuildName,
            vWho.a_iGuildSymbolID,
            vWho.a_eGearSet,
            vWho.a_eBotClassType,
            eStyle,
            bShowAction: true,
            vHide
        );

    /// <summary>
    /// Remembers whose profile is open. In their own profile, players get no buttons for friendship and duels.
    /// </summary>
    public void UserActionCheck(string strNickName)
    {
        m_strTargetInfoName = strNickName;
        a_vTopMenu.OrNull()?.SetUserAction(strNickName != Account.a_strNickName);
    }

    /// <summary>Closes the profile, and shows again what it has hidden.</summary>
    public void UserInfoEnd()
    {
        if (!m_bUserInfoFlag)
            return;

        m_bUserInfoFlag = false;
        ShowTownAgain();
        m_vUserInformationCtrl.OrNull()?.End();
    }

    private void ShowTownAgain()
    {
        UserinfoLayer(bHidesTown: false);
        UserInfoTweener(bShowsProfile: false);
        ShowMarksAgain();
        a_vJoystickCtrl.OrNull()?.Owner.SetActive(true);
        UpdateTownForMenu();
    }

    /// <summary>Shows the marks that were visible before the profile has hidden them.</summary>
    private void ShowMarksAgain()
    {
        ShowPart(compass_icon, m_bContentsIconCheck);
        ShowPart(challenge_show, m_bChallengeIconCheck);
        ShowPart(item_chest, true);
        m_bContentsIconCheck = false;
        m_bChallengeIconCheck = false;
    }

    public void CloseFriendInfo()
    {
        CloseProfileAndShow(m_vFriendScreen.OrNull()?.Owner);
        if (m_vFriendScreen.Exists())
            SetBarStyle(KQ_MenuStyle.Friend);
    }

    public void CloseArenaUserDetailInfo() => CloseProfileAndShow(GetPopupMenu(KQ_NpcPrepareMenu.Arena));

    public void CloseRaidFriendInfo() => CloseProfileAndShow(GetPopupMenu(KQ_NpcPrepareMenu.Raid));

    public void CloseRankingInfo() => CloseProfileAndShow(m_vRankingCTRL.OrNull()?.Owner);

    public void CloseHallOfHonorUserInfo(SceneObject? vHidden) => CloseProfileAndShow(vHidden);

    public void ClosePersonalRankUserInfo(SceneObject? vHidden) => CloseProfileAndShow(vHidden);

    /// <summary>
    /// Asks the player in the profile for friendship. Only their name is known, so their account is searched for first.
    /// The reply then calls <see cref="AddFriend"/>.
    /// </summary>
    public void FindFriend()
    {
        KQ_GameMGR.a_strFindTargetName = m_strTargetInfoName;
        Start(Account.DoAPI_FRIENDFIND(Account.a_strGameDB, m_strTargetInfoName, onFinish: null));
    }

    public void AddFriend(long lAccountNo) =>
        Start(Account.DoAPI_FRIENDINVITE_GAME((byte)KQ_FriendItemEventAction.Req, lAccountNo, onFinish: null));

    /// <summary>
    /// Hides the town's buttons, the open menu and the popups for a profile or a minigame, or shows them again.
    /// </summary>
    public void UserinfoLayer(bool bHidesTown)
    {
        // Only the first layer is that of the profile. All others belong to the town.
        m_vUserInfoLayer.At(0).OrNull()?.SetActive(bHidesTown);
        for (var i = 1; i < m_vUserInfoLayer?.Length; i++)
            m_vUserInfoLayer[i].OrNull()?.SetActive(!bHidesTown);

        m_vADScreenCTRL.OrNull()?.Owner.SetActive(!bHidesTown);
        m_vAncientForcePopupCTRL.OrNull()?.Owner.SetActive(!bHidesTown);
        if (bHidesTown)
            HideOpenMenu();
        else
            ShowHiddenMenu();
    }

    private void HideOpenMenu()
    {
        if (ShownMenu is not { } eMenu)
            return;

        m_iCurrentHideIndex = (int)eMenu;
        GetPopupMenu(eMenu)!.SetActive(false);
    }

    private void ShowHiddenMenu()
    {
        m_vPopupMenus.At(m_iCurrentHideIndex).OrNull()?.SetActive(true);
        m_iCurrentHideIndex = NoMenu;
    }

    /// <summary>Plays the animations with which a profile opens or closes.</summary>
    public void UserInfoTweener(bool bShowsProfile)
    {
        foreach (var vTween in m_vUserInfoTweener ?? [])
            vTween.OrNull()?.Play(bShowsProfile);

        FoldRightGroup(bShowsProfile);
    }

    /// <summary>
    /// Copies a skill, so that another character can use it. Returns null if the game has no such skill.
    /// </summary>
    internal static KQ_CharSkillBase? CopyOf(KQ_CharSkillBase vSkill)
    {
        var vCopy = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vSkill.a_vCharSkillData);
        if (vCopy == null)
            return null;

        vCopy.a_IsLearning = vSkill.a_IsLearning;
        vCopy.a_IsEquip = vSkill.a_IsEquip;
        vCopy.a_iSkillLevel = vSkill.a_iSkillLevel?.ToArray() ?? vCopy.a_iSkillLevel;
        vCopy.UpdateSTATs();
        return vCopy;
    }

    private static KQ_ClassType BaseClassOf(KQ_CharacterDB vHero)
    {
        KQ_ClassType[] vBaseClasses = [KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade];
        return vBaseClasses.FirstOrDefault(eClass =>
            KQ_ClassData.GetClassData(eClass) is { } vRow && vHero.CheckClassCode(vRow.a_iClassCode)
        );
    }

    private bool CanShowProfile() => m_vUserInformationCtrl.Exists() && !m_bUserInfoFlag;

    /// <summary>Opens a profile. Returns false and changes nothing if the hero's figure cannot be created.</summary>
    /// <param name="vPlayer">The player and their items. (Bots are described in the same way.)</param>
    /// <param name="lUnitID">The player's character in the town, or 0.</param>
    /// <param name="vHide">Window that is hidden while the profile is open.</param>
    private bool OpenProfile(KQ_BOT vPlayer, long lUnitID, KQ_MenuStyle eStyle, SceneObject? vHide)
    {
        if (CreateProfileHero(vPlayer).OrNull() is not { a_vCharacterDB: { } vHero } vFigure)
            return false;

        StopWalking();
        m_bUserInfoFlag = true; // A profile is open now.
        HideTownForProfile(vHide);
        m_vUserInformationCtrl!.Begin(
            vPlayer.m_vBotITEMs,
            vPlayer.m_eBotClassType,
            vHero,
            vFigure,
            lUnitID,
            CallbackTo(nameof(UserInfoEnd))
        );

        PrepareTopBar(vFigure, onClose: CloseCallback(eStyle, vHide));
        SetBarStyle(eStyle);

        // This hides the buttons for friendship and duels if it is the player's own profile.
        UserActionCheck(vPlayer.m_strBotNickName);
        return true;
    }

    /// <summary>Gives the top bar the player in the profile, and what its close button does.</summary>
    private void PrepareTopBar(KQ_CharacterCtrl vFigure, Callback? onClose)
    {
        if (a_vTopMenu.OrNull() is not { } vTopBar)
            return;

        vTopBar.a_vUserCtrl = vFigure;
        vTopBar.SetCharacterDetialInfoClose([onClose]);
        vTopBar.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.DuelPvp);
    }

    /// <summary>Hides everything in the town that would cover the profile.</summary>
    private void HideTownForProfile(SceneObject? vHide)
    {
        UserinfoLayer(bHidesTown: true);
        UserInfoTweener(bShowsProfile: true); // Plays the opening animations.
        vHide.OrNull()?.SetActive(false);
        a_vJoystickCtrl.OrNull()?.Owner.SetActive(false);
        m_vUserRaycastCtrl.OrNull()?.enable = false; // Ignores clicks on the town.

        // When the profile closes, the chest always appears again, but the compass and the challenge only if they were
        // visible before.
        m_bContentsIconCheck = IsPartShown(compass_icon);
        m_bChallengeIconCheck = IsPartShown(challenge_show);
        ShowPart(compass_icon, false);
        ShowPart(challenge_show, false);
        ShowPart(item_chest, false);
    }

    /// <summary>
    /// Returns the callback that closes the profile and shows again the window from which it was opened.
    /// </summary>
    private Callback? CloseCallback(KQ_MenuStyle eStyle, SceneObject? vHidden) =>
        eStyle switch
        {
            KQ_MenuStyle.FriendInfoClose => CallbackTo(nameof(CloseFriendInfo)),
            KQ_MenuStyle.RaidDungeonClose => CallbackTo(nameof(CloseRaidFriendInfo)),
            KQ_MenuStyle.ArenaUserDetialInfo => CallbackTo(nameof(CloseArenaUserDetailInfo)),
            KQ_MenuStyle.RankingInfoClose => CallbackTo(nameof(CloseRankingInfo)),
            KQ_MenuStyle.HallOfHonor => CreateEventDelegate(this, nameof(CloseHallOfHonorUserInfo), vHidden),
            KQ_MenuStyle.PersonalRank => CreateEventDelegate(this, nameof(ClosePersonalRankUserInfo), vHidden),
            _ => CreateEventDelegate(this, nameof(CloseProfileAndShow), vHidden),
        };

    /// <summary>Closes the profile and shows a window that it has hidden.</summary>
    private void CloseProfileAndShow(SceneObject? vHidden)
    {
        UserInfoEnd();
        vHidden.OrNull()?.SetActive(true);
        UpdateTownForMenu();
    }
}
