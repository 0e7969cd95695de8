namespace Orvane.Game;

/// <summary>
/// The town. <c>m_vSceneUNITs</c> contains the people in town. Their index is a <see cref="KQ_ContentsMoveNPCType"/>.
/// </summary>
public partial class KQ_SquareUI : KQ_UIBaseMMO
{
    /// <summary>
    /// Objects of the town that this class shows and hides. The index is a <see cref="KQ_SquareUIGroupType"/>.
    /// </summary>
    public SceneObject?[]? m_vSquareUIGroup;

    /// <summary>Highlight that is shown while the hero can call the ancient soul.</summary>
    public SceneObject? m_vAncientBuffEffect;

    /// <summary>Handles clicks and drags in the town.</summary>
    public KQ_UserRaycastCtrl? m_vUserRaycastCtrl;

    /// <summary>Objects of the town, as indices of <see cref="m_vSquareUIGroup"/>.</summary>
    public enum KQ_SquareUIGroupType
    {
        battlefield_accept_invite,
        hot_time,
        sculpture_pos,
        compass_icon,
        compass_outline,
        item_chest,
        morning,
        night,
        mysterybox_price_label,
        mysterybox_outline,
        RTDuel_msgbox,
        RTDuel_label,
        Free_label,
        Battle_outline,
        Battle_new_icon,
        Battle_label,
        contents_group_set,
        contents_group_arrow,
        ui_group,
        battle_hottime_icon,
        challenge_show,
        battle_in_icon,
        battle_out_icon,
        subjugate_shortcut_in,
        subjugate_shortcut_out,
        btn_subjugate_reward,
        btn_battlefield_reward,
        btn_event,
        btn_cafe,
        arena_shortcut_in,
        arena_shortcut_out,
        count,
    }

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SquareUI;

    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE;

    public SceneObject? a_vAncientBuffEffect => m_vAncientBuffEffect;

    private static TownState Visits => Client.State<TownState>();

    /// <summary>
    /// True while a menu, a profile, a challenge or a popup covers the town. Toasts cover nothing, because they take no
    /// clicks.
    /// </summary>
    private bool IsCovered
    {
        get
        {
            var vPopups = m_vPopupUIs.OrNull()?.Children;
            for (var i = 0; i < vPopups?.Count; i++)
            {
                var vPopup = vPopups[i];
                var bIsOpen = vPopup.Active && !vPopup.IsPendingDestroy;
                if (bIsOpen && vPopup.Get<TouchArea>().OrNull() is { Enabled: true })
                    return true;
            }

            return m_bUserInfoFlag || ShownMenu != null || DuelBox.OrNull()?.Active == true;
        }
    }

    public SceneObject? GetSquareUIObject(KQ_SquareUIGroupType eType) => m_vSquareUIGroup.At((int)eType);

    public override bool EnableKeyINPUT() => base.EnableKeyINPUT() && !IsCovered;

    public override void HideMenu(bool bHide)
    {
        base.HideMenu(bHide);
        UserinfoLayer(bHide);
        KQ_JoystickCtrl.a_bEnableKeyINPUT = !bHide;
    }

    /// <summary>
    /// Closes what is open in the town: the profile, a menu, the minigame or the friend window. If nothing is open,
    /// asks whether to quit. Open popups have already handled the key.
    /// </summary>
    public override void OnTouchBackButton()
    {
        // While an extra reward is shown, the key only works for its popup.
        if (!Input.Back || m_vExtraRewardPopupCtrl.Exists() || KQ_ResMGR.a_inst.a_bIsSwitching)
            return;

        if (KQ_TutorialMGR.a_inst.BlocksBackButton(a_isMoveTutorial))
            return;

        // Input.Back includes the gamepad's B button, with which nobody wants to quit. Input.Pause does not.
        var bMayQuit = Input.Pause;
        if (m_bUserInfoFlag)
            a_vTopMenu.OrNull()?.CloseUserInfo();
        else if (ShownMenu is { } eMenu)
            LeaveMenu(eMenu);
        else if (m_vMiniGameCtrl.Exists())
            m_vMiniGameCtrl.DoStop(bClear: false);
        else if (m_vFriendScreen.Exists())
            FriendScreenEnd();
        else if (bMayQuit)
            OnQuitApplication();
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.Add(Account.GetResources(KQ_ResourceType.mysterybox_key));
        hash.AddMissions(KQ_MissionType.daily);
        hash.AddMissions(KQ_MissionType.challenge);
        hash.Add(Account.GetCharacterDB()?.a_bCanCallSoul == true);
    }

    public override void Redraw()
    {
        base.Redraw();
        ResetMysteryBoxLabel();
        DailyMissionCheck();
        ResetChallengeUI();
        ResetSoulEffect();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_ResMGR.a_inst.ClearBOTs();
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(iMapID: 0);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        m_bUseBack = true;
    }

    /// <summary>Prepares the town for the selected hero, and starts to load everything else.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (Account.GetCharacterDB() is not { } vHero)
            return;

        a_vChampionCTRL.OrNull()?.ResetSculpture(bUse: true);
        InitWalking();
        InitGameSession();
        CreateMenus();
        ResetMysteryBoxLabel();
        InitMercenaryInvite();
        InitChatPreView();

        KQ_TutorialMGR.a_inst.BeginTutorial();
        var bNoTutorial = !KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists();
        OpenDailyPopups(bNoTutorial);

        // In the last stage, the AI may have played for the player. It does not walk in the town.
        vHero.a_eAutoType = KQ_AutoPlayType.none;
        InitMarks(vHero);
        ResetGuildInfo();
        Start(InitCallAPI(bNoTutorial));
        InitBasicCorutine(); // Folds the buttons on the right while they are not used.
        ResetEquipCostume(m_vMainChar);
        KQ_StageUI.PreloadMap(vHero.a_iChapterID);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        ResetDayEffect();

        // Players with a gamepad cannot click a person. They talk to the person next to their hero.
        var bTalks = Input.WasPressed(Key.PadSouth) && KQ_JoystickCtrl.a_bEnableKeyINPUT && MisclickGuard.AllowsKey();
        if (bTalks)
            Array.Find(m_vPosts ?? [], vNpc => vNpc.OrNull() is { HasVisitor: true })?.Serve();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();

        // HideMenu may have turned the keys off, and nothing else would turn them on again after the town was left.
        KQ_JoystickCtrl.a_bEnableKeyINPUT = true;
    }

    /// <summary>Plays all animations of an object forwards or backwards.</summary>
    private static void PlayTweens(SceneObject? vOBJ, bool bForward)
    {
        if (!vOBJ.Exists())
            return;

        foreach (var vComponent in vOBJ.Components)
            (vComponent as Tween).OrNull()?.Play(bForward);
    }

    private void ShowPart(KQ_SquareUIGroupType eType, bool bShown) =>
        GetSquareUIObject(eType).OrNull()?.SetActive(bShown);

    private bool HasPart(KQ_SquareUIGroupType eType) => GetSquareUIObject(eType).Exists();

    private bool IsPartShown(KQ_SquareUIGroupType eType) => GetSquareUIObject(eType).OrNull()?.Active == true;

    /// <summary>Finds a component in one of the town's objects.</summary>
    private T? PartOf<T>(KQ_SquareUIGroupType eType)
        where T : Component => GetSquareUIObject(eType).OrNull()?.Find<T>(alsoInactive: true);

    private void SetBarStyle(KQ_MenuStyle eStyle)
    {
        a_vTopMenu.OrNull()?.a_eMenuType = eStyle;
        a_vTopMenu.OrNull()?.ResetMenuStyle();
    }

    /// <summary>Creates the player's character near the middle of the town, and lets the player control it.</summary>
    private void InitWalking()
    {
        // Nobody fights in the town, so the buttons for attacks are hidden.
        a_vJoystickCtrl.OrNull()?.a_vButtonBase.OrNull()?.SetActive(false);
        a_vJoystickCtrl.OrNull()?.m_vKeyHint.OrNull()?.SetActive(false);
        m_vNetstick.ResetUseNET(true);

        var vPosition = new Vector3(KQ_Util.Random(-1, 2), 0, KQ_Util.Random(-1, 2));
        InitMainChar(vPosition, Vector3.Zero);
        m_vUserRaycastCtrl.OrNull()?.Initialize(a_vJoystickCtrl, this);
    }

    /// <summary>
    /// Opens the forum, but only on the first visit since the game was started, and the attendance calendar if it has a
    /// reward.
    /// </summary>
    private void OpenDailyPopups(bool bNoTutorial)
    {
        if (KQ_ResMGR.a_inst.m_bCafeOpenCheck && bNoTutorial)
            OpenNaverCafe();

        KQ_ResMGR.a_inst.m_bCafeOpenCheck = false;
        if (bNoTutorial && KQ_MissionMGR.a_inst.CheckAttendReward())
            OpenAttendPopup();
    }

    /// <summary>Shows the marks of all buttons, the server's announcements, and the buffs of the hero.</summary>
    private void InitMarks(KQ_CharacterDB vHero)
    {
        DailyMissionCheck();
        ResetChallengeUI();
        ResetSoulEffect();
        SkillNewCheck();
        CheckServerADMessage(); // Shows the announcements.
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
        ShowBuffs(vHero);

        var bHasNewsOfFriends = KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend);
        RightTopNotify(KQ_RightTopNotify.friend, bHasNewsOfFriends);

        // This unfolds the bottom row and marks its buttons.
        OpenBottomButtonSet();

        // This hides the buttons of the forum if there is none.
        var bHasForum = Device.Current.Settings.ForumAddress != "";
        if (!bHasForum)
            ResetRightButtonGroupByCountry();
    }

    private void ShowBuffs(KQ_CharacterDB vHero)
    {
        CreateBuffRoot(a_vTopMenu.OrNull()?.a_vBuffUI);

        // An ancient set can give two buffs. Their icons are grey while they are not active.
        if (vHero.a_vAncientForce != null)
        {
            m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
            m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientSoul);
        }
    }

    private void ResetSoulEffect() =>
        m_vAncientBuffEffect.OrNull()?.SetActive(Account.GetCharacterDB()?.a_bCanCallSoul == true);

    /// <summary>What the game remembers of the town while the player is on other screens.</summary>
    private sealed class TownState
    {
        public bool m_bGameFirstStart = true;
        public KQ_StageData? m_vPrevMyLastStage;
    }
}
