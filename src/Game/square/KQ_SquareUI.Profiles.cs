using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// Another player's profile takes the place of the town's widgets, and gives back whatever was open before.
public partial class KQ_SquareUI
{
    /// <summary>Played forward when a profile opens, and back when it closes.</summary>
    public Tween?[]? m_vUserInfoTweener;

    /// <summary>The first is shown only with a profile, all others only without one.</summary>
    public SceneObject?[]? m_vUserInfoLayer;

    private bool m_bContentsIconCheck;
    private bool m_bChallengeIconCheck;
    private bool m_bUserInfoFlag;
    private string m_strTargetInfoName = "";
    private int m_iCurrentHideIndex = -1;

    /// <summary>The menu that comes back after the profile; -1 for none.</summary>
    [NotContent]
    public int a_iCurrentHideIndex
    {
        set => m_iCurrentHideIndex = value;
    }

    public bool ShowsProfile => m_bUserInfoFlag;

    public void CallUserinfoFunc(KQ_CharacterCtrl? vChar) =>
        Start(InitCharInfo(CreateEventDelegate(this, nameof(UserInfoBEGIN), vChar)));

    public IEnumerator InitCharInfo(Callback? vDelegate)
    {
        yield return Wait.EndOfFrame;
        ExecDelegate(vDelegate);
    }

    /// <summary>For a player who is in the town, and can therefore be challenged.</summary>
    public void UserInfoBEGIN(KQ_CharacterCtrl? vChar)
    {
        if (vChar.OrNull()?.a_vCharacterDB is not { } vSeen || !CanShowProfile())
            return;

        var eClass = new[] { KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade }.FirstOrDefault(eClass =>
            KQ_ClassData.GetClassData(eClass) is { } vRow && vSeen.CheckClassCode(vRow.a_iClassCode)
        );
        KQ_GearItem?[] vGEARs =
        [
            .. Enumerable.Range(0, (int)KQ_EquipPart.count).Select(iPart => vSeen.GetGearItem((KQ_EquipPart)iPart)),
        ];
        var vWho = new KQ_BOT
        {
            m_vBotITEMs = vGEARs,
            m_vBOTSKILLs = [.. vSeen.a_dicSKILLs.Values.Select(CopyOf)],
            m_vBOTCOSTUMEs = [.. vSeen.a_vCOSTUMEITEMs],
            m_vANCIENTs = [.. vSeen.a_dicAncientForce.Values],
            m_lBotExp = vSeen.a_lEXP,
            m_eGearSet = vSeen.a_eGearSetID,
            m_eBotClassType = eClass,
            m_strBotNickName = vChar!.m_strNickName,
            m_strGuildName = vChar.m_strGuildName,
            m_iGuildSymbolID = vChar.m_iGuildSymbolID,
        };
        if (BeginProfile(vWho, vChar.a_lUnitID, KQ_MenuStyle.UserInfo, null))
            a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(true, KQ_DetailInfoUserActionType.DuelPvp);
    }

    /// <summary>For a player of whom only loaded data are at hand.</summary>
    /// <param name="eStyle">Says where the profile was opened from, and so what its close button brings back.</param>
    /// <param name="bShowAction">He can be asked for his friendship.</param>
    /// <param name="vHide">What makes way for the profile.</param>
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

        var vWho = new KQ_BOT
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
        var vHere = m_dicCHARs.Values.FirstOrDefault(vChar =>
            vChar.Exists() && vChar != m_vMainChar && vChar.m_strNickName == strNickName
        );
        if (!BeginProfile(vWho, vHere?.a_lUnitID ?? 0, eStyle, vHide))
            return;

        if (!bShowAction)
            a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.AddFriend);

        // Without a mouse there is no other way to challenge somebody in the town.
        a_vTopMenu.OrNull()?.UserInfoActionButtonEnable(vHere.Exists(), KQ_DetailInfoUserActionType.DuelPvp);
    }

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

    /// <summary>Nobody befriends or fights himself.</summary>
    public void UserActionCheck(string strNickName)
    {
        m_strTargetInfoName = strNickName;
        a_vTopMenu.OrNull()?.SetUserAction(strNickName != Account.a_strNickName);
    }

    public void UserInfoEnd()
    {
        if (!m_bUserInfoFlag)
            return;

        m_bUserInfoFlag = false;
        UserinfoLayer(false);
        UserInfoTweener(false);
        Show(compass_icon, m_bContentsIconCheck);
        Show(challenge_show, m_bChallengeIconCheck);
        Show(item_chest, true);
        m_bContentsIconCheck = m_bChallengeIconCheck = false;
        a_vJoystickCtrl.OrNull()?.Owner.SetActive(true);
        FitToMenu();
        m_vUserInformationCtrl.OrNull()?.End();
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
    /// Asks the player in the profile for his friendship. The search by name leads on to <see cref="AddFriend"/>.
    /// </summary>
    public void FindFriend()
    {
        KQ_GameMGR.a_strFindTargetName = m_strTargetInfoName;
        Start(Account.DoAPI_FRIENDFIND(Account.a_strGameDB, m_strTargetInfoName, null));
    }

    public void AddFriend(long lAccountNo) => Start(Account.DoAPI_FRIENDINVITE_GAME(0, lAccountNo, null));

    public void UserinfoLayer(bool bActive)
    {
        for (var i = 0; i < m_vUserInfoLayer?.Length; i++)
            m_vUserInfoLayer[i].OrNull()?.SetActive(i == 0 == bActive);

        m_vADScreenCTRL.OrNull()?.Owner.SetActive(!bActive);
        m_vAncientForcePopupCTRL.OrNull()?.Owner.SetActive(!bActive);
        if (!bActive)
        {
            m_vPopupMenus.At(m_iCurrentHideIndex).OrNull()?.SetActive(true);
            m_iCurrentHideIndex = -1;
        }
        else if (ShownMenu is { } eMenu)
        {
            m_iCurrentHideIndex = (int)eMenu;
            GetPopupMenu(eMenu)!.SetActive(false);
        }
    }

    public void UserInfoTweener(bool bActive)
    {
        foreach (var vTween in m_vUserInfoTweener ?? [])
            vTween.OrNull()?.Play(bActive);

        FoldRightGroup(bActive);
    }

    internal static KQ_CharSkillBase? CopyOf(KQ_CharSkillBase vSkill)
    {
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vSkill.a_vCharSkillData) is not { } vCopy)
            return null;

        (vCopy.a_IsLearning, vCopy.a_IsEquip) = (vSkill.a_IsLearning, vSkill.a_IsEquip);
        vCopy.a_iSkillLevel = vSkill.a_iSkillLevel?.ToArray() ?? vCopy.a_iSkillLevel;
        vCopy.UpdateSTATs();
        return vCopy;
    }

    private bool CanShowProfile() => m_vUserInformationCtrl.Exists() && !m_bUserInfoFlag;

    /// <summary>The figure is made first, so that nothing has changed on the screen if it can't be.</summary>
    private bool BeginProfile(KQ_BOT vWho, long lUnitID, KQ_MenuStyle eStyle, SceneObject? vHide)
    {
        if (CreateProfileHero(vWho).OrNull() is not { a_vCharacterDB: { } vRecord } vCopy)
            return false;

        StopWalking();
        m_bUserInfoFlag = true;
        UserinfoLayer(true);
        UserInfoTweener(true);
        vHide.OrNull()?.SetActive(false);
        a_vJoystickCtrl.OrNull()?.Owner.SetActive(false);
        m_vUserRaycastCtrl.OrNull()?.enable = false;
        (m_bContentsIconCheck, m_bChallengeIconCheck) = (IsShowing(compass_icon), IsShowing(challenge_show));
        foreach (var eIcon in (ReadOnlySpan<KQ_SquareUIGroupType>)[compass_icon, challenge_show, item_chest])
            Show(eIcon, false);

        m_vUserInformationCtrl!.Begin(
            vWho.m_vBotITEMs,
            vWho.m_eBotClassType,
            vRecord,
            vCopy,
            lUnitID,
            OnClose(nameof(UserInfoEnd))
        );
        if (a_vTopMenu.OrNull() is { } vBar)
        {
            vBar.a_vUserCtrl = vCopy;
            vBar.SetCharacterDetialInfoClose([CloseOf(eStyle, vHide)]);
            vBar.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.DuelPvp);
        }

        SetBarStyle(eStyle);
        UserActionCheck(vWho.m_strBotNickName);
        return true;
    }

    private Callback? CloseOf(KQ_MenuStyle eStyle, SceneObject? vHidden) =>
        eStyle switch
        {
            KQ_MenuStyle.FriendInfoClose => OnClose(nameof(CloseFriendInfo)),
            KQ_MenuStyle.RaidDungeonClose => OnClose(nameof(CloseRaidFriendInfo)),
            KQ_MenuStyle.ArenaUserDetialInfo => OnClose(nameof(CloseArenaUserDetailInfo)),
            KQ_MenuStyle.RankingInfoClose => OnClose(nameof(CloseRankingInfo)),
            KQ_MenuStyle.HallOfHonor => CreateEventDelegate(this, nameof(CloseHallOfHonorUserInfo), vHidden),
            KQ_MenuStyle.PersonalRank => CreateEventDelegate(this, nameof(ClosePersonalRankUserInfo), vHidden),
            _ => CreateEventDelegate(this, nameof(CloseProfileAndShow), vHidden),
        };

    private void CloseProfileAndShow(SceneObject? vHidden)
    {
        UserInfoEnd();
        vHidden.OrNull()?.SetActive(true);
        FitToMenu();
    }
}
