namespace Orvane.Game;

public enum KQ_RealTimeRoomType
{
    auto,
    invite,
    count,
}

/// <summary>The room in which up to three players gather for the real-time raid.</summary>
public class KQ_RealTimeRaidUI : KQ_UIBaseMMO
{
    /// <summary>The first always shows the player himself.</summary>
    public KQ_RealTimeRaidPrepareSlot[] m_vCharSLOTs = [];

    /// <summary>What the host sees, and what the others do.</summary>
    public SceneObject?[]? m_vHostAuthority;

    /// <summary>The room's widgets, and the profile that takes their place.</summary>
    public SceneObject?[]? m_vUserInfoLayer;

    /// <summary>All that could lead elsewhere; it goes when the start is granted.</summary>
    public SceneObject? m_vActions;

    [Needed]
    public KQ_RealTimeRaidStartCounterCtrl m_vStartCounterCtrl = null!;

    private KQ_RealTimeRoomType m_eRealTimeRoomType;
    private KQ_RealTimeRaidInviteCtrl? m_vInviteCtrl;

    public virtual KQ_RealTimeRaidInviteCtrl? a_vRealTimeRaidInviteCtrl => m_vInviteCtrl.OrNull();

    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE;

    private bool IsStarting => m_vStartCounterCtrl.Owner.Active;

    // With those who are on their way.
    private int Members => m_vCharSLOTs.Count(vStand => vStand.a_bTaken);

    private bool ShowsProfile => a_vTopMenu.OrNull()?.a_eMenuType == KQ_MenuStyle.RealTimeRaidUserInfo;

    /// <summary>The others are built anew from their answers.</summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
            Array.ForEach(m_vCharSLOTs[1..], vStand => vStand.Clear(m_eRealTimeRoomType));
        if (!base.OnSessionLogin(vSession))
            return false;
        SendCC_ENTER(0);
        return true;
    }

    /// <summary>
    /// Once the start is granted, the line leads to the raid's own room, which only the raid may enter.
    /// </summary>
    public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        if (!IsStarting)
            base.OnSessionClose(vSession, eError);
    }

    /// <summary>Nobody moves here.</summary>
    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (vRecord.sub is not (CC_JOYCMD or CC_RUN_TO))
            base.OnSESSION_MSG(vRecord, eKind);
    }

    /// <summary>A member who introduces himself again keeps his stand; a fourth one is not let in.</summary>
    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        var vStand = StandOf(vMSG.m_lUnitID) ?? Array.Find(m_vCharSLOTs, vOne => !vOne.a_bTaken);
        if (!m_vMainChar.Exists() || vStand == null || vStand == m_vCharSLOTs[0])
            return;

        vMSG.m_bAuto = false;
        base.OnCC_ENTER(vMSG);
        vStand.Clear(m_eRealTimeRoomType);
        if (FindCHAR(vMSG.m_lUnitID).OrNull() is not { } vChar)
            return;
        vChar.a_eRelationType = KQ_RelationType.alliance;
        vStand.ResetInfo(vChar);
        if (m_dicCHARs.Count == m_vCharSLOTs.Length)
            RealTimeRaidStartREQ();
        if (
            KQ_ResMGR.a_inst is { a_eMercenaryType: not KQ_MercenaryType.None } vRes
            && vRes.a_lMercenaryHost == vMSG.m_lUnitID
        )
        {
            m_vMainChar.ResetMercenaryHOST(vChar);
        }
    }

    /// <summary>He is counted as one of the raid from now on.</summary>
    public override void OnGuestComing(CS_GUESTCOMING_ACK vMSG)
    {
        base.OnGuestComing(vMSG);
        var vStand = StandOf(vMSG.lUserID) ?? Array.Find(m_vCharSLOTs, vOne => !vOne.a_bTaken);
        vStand?.Await(vMSG);
        if (IsStarting)
            NoteSeats();
    }

    /// <summary>During the countdown a member who leaves is only ahead on the way to the raid.</summary>
    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        if (IsStarting || vRecord.lUserID == m_vMainChar.OrNull()?.m_lUnitID)
            return;
        var bHiredBy = m_vMainChar.OrNull()?.a_vMercenaryHost.OrNull()?.m_lUnitID == vRecord.lUserID;
        StandOf(vRecord.lUserID)?.Clear(m_eRealTimeRoomType);

        // A guest who does not come after all, or a host whom his guest has missed.
        if (!FindCHAR(vRecord.lUserID).Exists())
        {
            ShowBriefMessage(
                Localization.Format("text_key_chat_notice_player_leave", ColourTags.Escape(vRecord.strName))
            );
        }
        base.OnCS_LEAVE_ACK(vSession, vRecord);
        if (bHiredBy)
            OnHostGone();
    }

    public override void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            m_vMainChar.OrNull()?.m_btTEAM = vRoom.a_btTEAM;
        Array.ForEach(m_vCharSLOTs, vStand => vStand.a_btHostNo = vRecord.btSlot);
        m_vHostAuthority.ShowOnly(m_vCharSLOTs[0].isHost ? 0 : 1);
    }

    public void RequestStartRaid()
    {
        if (m_dicCHARs.Count is not (1 or 2))
            return;
        var iMembers = Members;
        var strQuestion =
            iMembers == 1
                ? Localization.Get("text_key_ui_rtraid_start_ask_01")
                : Localization.Format("text_key_ui_rtraid_start_ask_02", iMembers);
        StaysOpenWhile.Set(AskToConfirm(strQuestion, new Callback(this, nameof(RealTimeRaidStartREQ))), () =>
            !IsStarting && Members == iMembers
        );
    }

    public override void RealTimeRaidStartREQ()
    {
        if (IsStarting || KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;
        if (CheckSession(GROUP_TYPE.GAME_ROOM) != null)
            vRoom.SendCS_REALTIMERAIDSTART_REQ();
        else if (vRoom.a_iGroupID >= 1)
            vRoom.TryConnect();
    }

    public override void RealTimeRaidStartACK()
    {
        DoUserInfomationEnd();
        ClosePopup(ref m_vInviteCtrl);
        m_vActions.OrNull()?.SetActive(false);
        OnRaidStartCounter();
        KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig.Clear();
        NoteSeats();
    }

    public void DoStartRaid(KQ_StageCtrl vStage)
    {
        KQ_GameMGR.a_fRealTimeRaidStartOldTime = (float)Time.UnscaledNow;
        vStage.LoadScene();
    }

    public override void OnTouchBackButton()
    {
        if (Input.Back && m_vUICamera.OrNull() is not { Enabled: false })
            Leave();
    }

    public void Leave()
    {
        if (ShowsProfile)
            DoUserInfomationEnd();
        else if (!IsStarting)
            GoToTown();
    }

    public void OnInvite()
    {
        ClosePopup(ref m_vInviteCtrl);
        m_vInviteCtrl = AddPopup<KQ_RealTimeRaidInviteCtrl>(KQ_Constant.m_strInviteListPopupUI);
        m_vInviteCtrl.OrNull()?.ResetCTRL();
    }

    public override void RequestDetailInfo(long lUserNo, int iGameDB, string strNickName) =>
        Start(
            Account.DoAPI_FRIENDDETAILINFO(
                lUserNo,
                iGameDB,
                CreateEventDelegate(
                    this,
                    nameof(DoUserInfomationBEGIN),
                    null,
                    null,
                    null,
                    null,
                    0L,
                    (byte)0,
                    "",
                    -1,
                    KQ_GearSetType.none,
                    strNickName
                )
            )
        );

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
        if (IsStarting || ShowsProfile || !m_vUserInformationCtrl.Exists() || a_vTopMenu.OrNull() is not { } vBar)
            return;
        Array.ForEach(vSKILLs ?? [], vSkill => vSkill?.a_IsEquip = true);
        var vWho = new KQ_BOT(
            vGEARs,
            vSKILLs,
            vCOSTUMEs,
            vANCIENTs,
            lExp,
            eGearSet,
            (KQ_ClassType)btClass,
            strNickName,
            default,
            default,
            KQ_RelationType.none,
            0,
            strGuildName,
            iGuildSymbolID
        );
        if (CreateProfileHero(vWho).OrNull() is not { } vCopy)
            return;

        var onClose = new Callback(this, nameof(DoUserInfomationEnd));
        UserInfoLayer(true);
        m_vUserInformationCtrl.Begin(vGEARs, vWho.m_eBotClassType, vCopy.a_vCharacterDB, vCopy, 0, onClose);
        vBar.a_vUserCtrl = vCopy;
        vBar.ResetCharInfo();
        vBar.SetCharacterDetialInfoClose([onClose]);
        vBar.SetUserAction(false);
        vBar.UserInfoActionButtonEnable(false, KQ_DetailInfoUserActionType.DuelPvp);
    }

    public void DoUserInfomationEnd()
    {
        if (!ShowsProfile)
            return;
        UserInfoLayer(false);
        m_vUserInformationCtrl.OrNull()?.End();
    }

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
        (m_iSpawnAnimID, m_bUsePrev) = (KQ_AnimatableUnit.m_iAnimUI, false);
        var bInvite = KQ_ResMGR.a_inst.a_iCurrentStageID == KQ_Constant.m_iREALTIMERAIDROOM_INVITE;
        m_eRealTimeRoomType = bInvite ? KQ_RealTimeRoomType.invite : KQ_RealTimeRoomType.auto;
        Array.ForEach(m_vCharSLOTs, vStand => vStand.Clear(m_eRealTimeRoomType));
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitMainChar(Vector3.Zero, Vector3.Zero);
        m_vCharSLOTs.At(0).OrNull()?.ResetInfo(m_vMainChar);
        Account.SaveMiniGameIfPlayed();

        // A raid costs nothing, so no call on the way there notices that the account is out of sync. In it the record
        // can't be replaced.
        Account.Start(Account.ReloadIfOutdated());
        if (!a_bUseNET)
            return;
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(KQ_ResMGR.a_inst.a_iCurrentStageID);
        InitGameSession();
    }

    private void OnRaidStartCounter() => m_vStartCounterCtrl.ResetCTRL(KQ_FormulaData.GetRealTimeRaidStartCount());

    private KQ_RealTimeRaidPrepareSlot? StandOf(long lUnitID) =>
        Array.Find(m_vCharSLOTs, vStand =>
            vStand.a_vCharacterCTRL.OrNull()?.m_lUnitID == lUnitID || vStand.a_vGuest?.lUserID == lUnitID
        );

    // The raid waits for each of them.
    private void NoteSeats()
    {
        var dicSeats = KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig;
        foreach (var (lUnitID, vChar) in m_dicCHARs)
            dicSeats[lUnitID] = vChar.m_btTEAM;
        foreach (var vStand in m_vCharSLOTs)
        {
            if (vStand.a_vGuest is { } vGuest)
                dicSeats[vGuest.lUserID] = vGuest.btTeam;
        }
    }

    private void UserInfoLayer(bool bShown)
    {
        m_vUserInfoLayer.ShowOnly(bShown ? 1 : 0);
        m_vInviteCtrl.OrNull()?.Owner.SetActive(!bShown);
        a_vTopMenu!.a_eMenuType = bShown ? KQ_MenuStyle.RealTimeRaidUserInfo : KQ_MenuStyle.RealTimeRaid;
        a_vTopMenu.ResetMenuStyle();
    }
}
