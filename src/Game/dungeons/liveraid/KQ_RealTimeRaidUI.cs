namespace Orvane.Game;

/// <summary>Kinds of waiting rooms: open to everybody, or only to invited players.</summary>
public enum KQ_RealTimeRoomType
{
    auto,
    invite,
    count,
}

/// <summary>Screen of the waiting room, in which up to three players meet for a live raid.</summary>
public class KQ_RealTimeRaidUI : KQ_UIBaseMMO
{
    /// <summary>The three places in the room. The first always shows the player's own hero.</summary>
    public KQ_RealTimeRaidPrepareSlot[] m_vCharSLOTs = [];

    /// <summary>[0] what the host sees, [1] what the other players see.</summary>
    public SceneObject?[]? m_vHostAuthority;

    /// <summary>[0] the waiting room, [1] the profile of another player.</summary>
    public SceneObject?[]? m_vUserInfoLayer;

    /// <summary>All buttons that lead to another screen. They are hidden when the raid begins.</summary>
    public SceneObject? m_vActions;

    [Needed]
    public KQ_RealTimeRaidStartCounterCtrl m_vStartCounterCtrl = null!;

    private KQ_RealTimeRoomType m_eRealTimeRoomType;
    private KQ_RealTimeRaidInviteCtrl? m_vInviteCtrl;

    public virtual KQ_RealTimeRaidInviteCtrl? a_vRealTimeRaidInviteCtrl => m_vInviteCtrl.OrNull();

    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE;

    private bool IsStarting => m_vStartCounterCtrl.Owner.Active;

    private bool ShowsProfile => a_vTopMenu.OrNull()?.a_eMenuType == KQ_MenuStyle.RealTimeRaidUserInfo;

    /// <summary>
    /// Introduces the player when the session to the room begins. The other places are cleared, because the players
    /// there introduce themselves again.
    /// </summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
            Array.ForEach(m_vCharSLOTs[1..], vSlot => vSlot.Clear(m_eRealTimeRoomType));

        if (!base.OnSessionLogin(vSession))
            return false;

        SendCC_ENTER(EveryoneInRoom);
        return true;
    }

    /// <summary>
    /// Ignores a lost connection during the countdown. The session already belongs to the room of the raid then, and
    /// only the raid's own screen can enter that room.
    /// </summary>
    public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        if (!IsStarting)
            base.OnSessionClose(vSession, eError);
    }

    /// <summary>Ignores messages about movements, because heroes stand still in the waiting room.</summary>
    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (vRecord.sub is not (CC_JOYCMD or CC_RUN_TO))
            base.OnSESSION_MSG(vRecord, eKind);
    }

    /// <summary>Shows a player who has entered. When the room is full, the raid begins.</summary>
    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        // A player who is already in the room keeps their slot. For a new player, there may be no free slot.
        var vSlot = FindSlotFor(vMSG.m_lUnitID);
        if (!m_vMainChar.Exists() || vSlot == null)
            return;

        bool bIsOwnHero = vSlot == m_vCharSLOTs[0];
        if (bIsOwnHero)
            return;

        // Nobody fights in this waiting room, so nobody uses automatic play here.
        vMSG.m_bAuto = false;
        base.OnCC_ENTER(vMSG);

        // If the hero could not be created, the place is free again.
        var vChar = FindCHAR(vMSG.m_lUnitID).OrNull();
        if (vChar == null)
        {
            vSlot.Clear(m_eRealTimeRoomType);
            return;
        }

        vChar.a_eRelationType = KQ_RelationType.alliance;
        vSlot.ResetInfo(vChar);

        // In a full room, every client asks for the start.
        if (m_dicCHARs.Count == m_vCharSLOTs.Length)
            RealTimeRaidStartREQ();

        // If this player is a mercenary, their hero follows the player who has hired them.
        if (HasHiredThisPlayer(vChar))
            m_vMainChar.ResetMercenaryHOST(vChar);
    }

    private static bool HasHiredThisPlayer(KQ_CharacterCtrl vOther)
    {
        var vResources = KQ_ResMGR.a_inst;
        bool bIsMercenary = vResources.a_eMercenaryType != KQ_MercenaryType.None;
        return bIsMercenary && vResources.a_lMercenaryHost == vOther.m_lUnitID;
    }

    /// <summary>
    /// Removes another player who has left. During the countdown nobody is removed, because players also leave this
    /// room when they enter the raid.
    /// </summary>
    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        var vMain = m_vMainChar.OrNull();
        if (IsStarting || vRecord.lUserID == vMain?.m_lUnitID)
            return;

        // The base class removes the hero of the player who has left, so ask this first.
        bool bHasHiredThisPlayer = vMain?.a_vMercenaryHost.OrNull()?.m_lUnitID == vRecord.lUserID;
        FindSlotTakenBy(vRecord.lUserID)?.Clear(m_eRealTimeRoomType);
        base.OnCS_LEAVE_ACK(vSession, vRecord);
        if (bHasHiredThisPlayer)
            OnHostGone();
    }

    /// <summary>Notes the seat of the player and of the host, who can start the raid.</summary>
    public override void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord)
    {
        var vRoom = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);
        if (vRoom != null)
            m_vMainChar.OrNull()?.m_btTEAM = vRoom.a_btTEAM;

        Array.ForEach(m_vCharSLOTs, vSlot => vSlot.a_btHostNo = vRecord.btSlot);
        m_vHostAuthority.ShowOnly(m_vCharSLOTs[0].isHost ? 0 : 1);
    }

    /// <summary>
    /// Asks the host whether to start without a full room. The question closes when a player joins or leaves.
    /// </summary>
    public void RequestStartRaid()
    {
        // With three players, the raid starts without a question.
        int iPlayers = m_dicCHARs.Count;
        if (iPlayers is not (1 or 2))
            return;

        string strQuestion =
            iPlayers == 1
                ? Localization.Get("text_key_ui_rtraid_start_ask_01")
                : Localization.Format("text_key_ui_rtraid_start_ask_02", iPlayers);
        var vQuestion = AskToConfirm(strQuestion, new Callback(this, nameof(RealTimeRaidStartREQ)));
        StaysOpenWhile.Set(vQuestion, () => !IsStarting && m_dicCHARs.Count == iPlayers);
    }

    /// <summary>Asks the room server to start the raid. If the session is disconnected, only connects it.</summary>
    public override void RealTimeRaidStartREQ()
    {
        var vRoom = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);
        if (IsStarting || vRoom == null)
            return;

        bool bIsConnected = CheckSession(GROUP_TYPE.GAME_ROOM) != null;
        if (bIsConnected)
            vRoom.SendCS_REALTIMERAIDSTART_REQ();
        else if (vRoom.a_iGroupID >= 1)
            vRoom.TryConnect();
    }

    /// <summary>Begins the countdown to the raid. From now on, the player cannot leave the room.</summary>
    public override void RealTimeRaidStartACK()
    {
        DoUserInfomationEnd();
        ClosePopup(ref m_vInviteCtrl);
        m_vActions.OrNull()?.SetActive(false);
        OnRaidStartCounter();

        // The raid waits until each of these players has arrived.
        var dicSeats = KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig;
        dicSeats.Clear();
        foreach (var (lUnitID, vChar) in m_dicCHARs)
            dicSeats[lUnitID] = vChar.m_btTEAM;
    }

    /// <summary>
    /// Loads the raid after the countdown, and notes the time, because the raid waits for all players.
    /// </summary>
    public void DoStartRaid(KQ_StageCtrl vStage)
    {
        KQ_GameMGR.a_fRealTimeRaidStartOldTime = (float)Time.UnscaledNow;
        vStage.LoadScene();
    }

    public override void OnTouchBackButton()
    {
        var vCamera = m_vUICamera.OrNull();
        bool bIsInputOn = vCamera == null || vCamera.Enabled;
        if (Input.Back && bIsInputOn)
            Leave();
    }

    /// <summary>
    /// Closes the profile or, if none is open, returns to the town. Not possible during the countdown.
    /// </summary>
    public void Leave()
    {
        if (ShowsProfile)
            DoUserInfomationEnd();
        else if (!IsStarting)
            GoToTown();
    }

    /// <summary>Opens the list of players who can be invited.</summary>
    public void OnInvite()
    {
        ClosePopup(ref m_vInviteCtrl);
        m_vInviteCtrl = AddPopup<KQ_RealTimeRaidInviteCtrl>(KQ_Constant.m_strInviteListPopupUI);
        m_vInviteCtrl.OrNull()?.ResetCTRL();
    }

    /// <summary>Loads another player's hero and shows the profile.</summary>
    public override void RequestDetailInfo(long lUserNo, int iGameDB, string strNickName)
    {
        var onLoaded = CreateEventDelegate(
            this,
            nameof(DoUserInfomationBEGIN),
            [.. KQ_AccountCtrl.HeroToLoad, strNickName]
        );
        Start(Account.DoAPI_FRIENDDETAILINFO(lUserNo, iGameDB, onLoaded));
    }

    /// <summary>Shows the profile of another player in place of the waiting room.</summary>
    public void DoUserInfomationBEGIN(
        KQ_GearItem?[]? vGEARs,
        KQ_CharSkillBase?[]? vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        long lExp,
        byte btClass,
        string strGuildName,
        int iGuildSymbolID,
        KQ_GearSetType eGearSet,
        string strNickName
    )
    {
        var vTopMenu = a_vTopMenu.OrNull();
        bool bCanShow = !IsStarting && !ShowsProfile && m_vUserInformationCtrl.Exists();
        if (!bCanShow || vTopMenu == null)
            return;

        Array.ForEach(vSKILLs ?? [], vSkill => vSkill?.a_IsEquip = true);
        var vProfile = new KQ_BOT(
            vGEARs,
            vSKILLs,
            vCOSTUMEs,
            vANCIENTs,
            lExp,
            eGearSet,
            (KQ_ClassType)btClass,
            strNickName,
            vPosition: default,
            vRotation: default,
            KQ_RelationType.none,
            0,
            strGuildName,
            iGuildSymbolID
        );
        var vHero = CreateProfileHero(vProfile).OrNull();
        if (vHero == null)
            return;

        var onClose = new Callback(this, nameof(DoUserInfomationEnd));
        UserInfoLayer(bShown: true);
        m_vUserInformationCtrl!.Begin(vGEARs, vProfile.m_eBotClassType, vHero.a_vCharacterDB, vHero, 0, onClose);
        vTopMenu.a_vUserCtrl = vHero;
        vTopMenu.ResetCharInfo();
        vTopMenu.SetCharacterDetialInfoClose([onClose]);
        vTopMenu.SetUserAction(false);
        vTopMenu.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.DuelPvp);
    }

    /// <summary>Closes the profile and shows the waiting room again.</summary>
    public void DoUserInfomationEnd()
    {
        if (!ShowsProfile)
            return;

        UserInfoLayer(bShown: false);
        m_vUserInformationCtrl.OrNull()?.End();
    }

    /// <summary>Returns to the town when the player who has hired this hero as a mercenary has left the room.</summary>
    protected override void OnHostGone()
    {
        if (IsStarting)
            return;

        KQ_ChatCtrl.SystemNotice(Localization.Get(HostGoneKey));
        GoToTown();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimUI;
        m_bUsePrev = false;
        bool bInviteOnly = KQ_ResMGR.a_inst.a_iCurrentStageID == KQ_Constant.m_iREALTIMERAIDROOM_INVITE;
        m_eRealTimeRoomType = bInviteOnly ? KQ_RealTimeRoomType.invite : KQ_RealTimeRoomType.auto;
        Array.ForEach(m_vCharSLOTs, vSlot => vSlot.Clear(m_eRealTimeRoomType));
    }

    /// <summary>Shows the player's hero and connects to the waiting room.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitMainChar(Vector3.Zero, Vector3.Zero);
        m_vCharSLOTs.At(0).OrNull()?.ResetInfo(m_vMainChar);

        // An invitation may have interrupted the training, a mini game. Its result must not be lost.
        Account.SaveMiniGameIfPlayed();

        // An outdated account can't be replaced during the raid, so it is loaded again now. For other stages, the
        // payment does that, but a live raid is free.
        Account.Start(Account.ReloadIfOutdated());
        if (!a_bUseNET)
            return;

        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(KQ_ResMGR.a_inst.a_iCurrentStageID);
        InitGameSession();
    }

    private void OnRaidStartCounter() => m_vStartCounterCtrl.ResetCTRL(KQ_FormulaData.GetRealTimeRaidStartCount());

    /// <summary>Returns the place of a player who is in the room, or null.</summary>
    private KQ_RealTimeRaidPrepareSlot? FindSlotTakenBy(long lUnitID) =>
        Array.Find(m_vCharSLOTs, vSlot => vSlot.a_vCharacterCTRL.OrNull()?.m_lUnitID == lUnitID);

    /// <summary>Returns the player's place, or a free one for a new player. Returns null if the room is full.</summary>
    private KQ_RealTimeRaidPrepareSlot? FindSlotFor(long lUnitID) =>
        FindSlotTakenBy(lUnitID) ?? Array.Find(m_vCharSLOTs, vSlot => !vSlot.a_vCharacterCTRL.Exists());

    /// <summary>Shows the profile in place of the waiting room, or the waiting room again.</summary>
    private void UserInfoLayer(bool bShown)
    {
        m_vUserInfoLayer.ShowOnly(bShown ? 1 : 0);
        m_vInviteCtrl.OrNull()?.Owner.SetActive(!bShown);
        a_vTopMenu!.a_eMenuType = bShown ? KQ_MenuStyle.RealTimeRaidUserInfo : KQ_MenuStyle.RealTimeRaid;
        a_vTopMenu.ResetMenuStyle();
    }
}
