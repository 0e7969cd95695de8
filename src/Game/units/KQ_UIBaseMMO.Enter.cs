namespace Orvane.Game;

// Players introduce themselves: a newcomer to the whole room, and everybody there to him in return.
public partial class KQ_UIBaseMMO
{
    private const int AnswersAtOnce = 3;
    private const float SecondsOfATurn = 0.05f;

    private KQ_PlayUI? AsStage => this as KQ_PlayUI;

    // PERF: reading a class's figure takes longer than a frame, so it is done while the scene opens and not when
    // somebody walks in.
    public void ExpectEntrants()
    {
        for (var eClass = KQ_ClassType.burster; eClass < KQ_ClassType.count; eClass++)
        {
            if (KQ_ClassData.GetClassData(eClass) is { } vClass)
                KQ_ResMGR.a_inst.Load<SceneObject>(vClass.a_strModel);
        }
    }

    /// <param name="lTargetID">One player; without one the whole room, which is asked to answer.</param>
    public virtual void SendCC_ENTER(long lTargetID)
    {
        if (m_vMainChar.OrNull() is not { } vChar || CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        if (vChar.m_btTEAM != vRoom.a_btTEAM)
        {
            vChar.m_btTEAM = vRoom.a_btTEAM;
            if (this is not KQ_SquareUI)
                ShowTeam(vChar);
        }

        var vMSG = CreateEnterRecord(vChar);
        var vGuild = Account.a_vGuildPersonalInfo.a_iDeletedSecond == 0 ? Account.a_vGuild : null;
        (vMSG.m_strGuildName, vMSG.m_iGuildSymbolID) = (vGuild?.a_strGuildName ?? "", vGuild?.a_iSymbolID ?? -1);
        vMSG.m_iGuildLeague = (int?)Account.a_vGuild?.a_eLeague ?? 0;
        vMSG.m_strNickName = Account.a_strNickName;
        vMSG.m_bReply = lTargetID <= 0;
        Mode.FillEnterRecord(vMSG);
        var bChange = true;
        vMSG.m_strMercenaryTitle = vChar.a_vCharacterDB?.GetCurrentTitle(ref bChange, null) ?? "";

        vRoom.SendCS_BROADCASTING(lTargetID, vMSG);
        vRoom.SendCS_BROADCASTING(lTargetID, vChar.GetCC_FIXLOCATION());
        m_vNetstick.SendCC_JOYCMD(vChar, lTargetID);
    }

    /// <summary>
    /// Builds the sender's character from scratch; one of the same id leaves at the end of the frame.
    /// </summary>
    public virtual void OnCC_ENTER(CC_ENTER vMSG)
    {
        if (!m_vMainChar.Exists() || vMSG.m_lUnitID == m_vMainChar.m_lUnitID)
            return;

        // A shadow has been named in the language of the player whose game runs it.
        if (vMSG.m_bBot && FindCHAR(vMSG.m_vDATA.m_lHostID).OrNull() is { m_bBot: false } vModel)
            vMSG.m_strNickName = Localization.Format("text_key_tutorial_character_bot", vModel.m_strNickName);

        var bNewcomer = vMSG.m_bReply && this is not KQ_SquareUI && !FindCHAR(vMSG.m_lUnitID).Exists();
        if (bNewcomer)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, vMSG.m_strNickName);

        RemoveCHAR(vMSG.m_lUnitID, true);
        if (CreateEntrant(vMSG).OrNull() is not { } vChar)
            return;

        if (vMSG.m_bReply)
            Start(AnswerEntrant(vMSG.m_lUnitID));

        if (bNewcomer && SparesNewcomers)
            vChar.EnableImmotal();
    }

    /// <summary>Somebody has followed an invitation to this room, and loads.</summary>
    public virtual void OnGuestComing(CS_GUESTCOMING_ACK vMSG) =>
        KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeComing, vMSG.strName);

    /// <summary>Somebody in the town has changed his gear.</summary>
    public virtual void OnCC_EQUIPINFO(CC_EQUIPITEMINFO vMSG)
    {
        if (this is not KQ_SquareUI)
            return;

        if (vMSG.m_lUnitID == Account.a_lSerialNO)
        {
            KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Clear();
        }
        else if (FindCHAR(vMSG.m_lUnitID).OrNull() is { a_vCharacterDB: { } vDB } vChar)
        {
            vDB.ReadGear(vMSG);
            vChar.ResetGEARs();
        }
    }

    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        if (vRecord.lUserID == m_vMainChar.OrNull()?.m_lUnitID)
            return;

        if (this is not KQ_SquareUI && FindCHAR(vRecord.lUserID).OrNull() is { m_bBot: false } vChar)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeLeave, vChar.m_strNickName);

        RemoveCHAR(vRecord.lUserID, false);
    }

    /// <summary>Only where teams meet: among allies the colour of team 1 would pass for an enemy's.</summary>
    protected void ShowTeam(KQ_CharacterCtrl? vChar)
    {
        if (Mode.IsPvp)
            vChar.OrNull()?.m_vDynamicGaugeCtrl.OrNull()?.ResetTeamColor(vChar!.m_btTEAM);
    }

    private void UseTeamMark(KQ_DynamicGaugeCtrl vPlate)
    {
        if (Mode.MarksTeams)
            return;

        vPlate.a_UseSymbol = false;
        vPlate.a_vActiveSymbol = false;
    }

    private static CC_ENTER CreateEnterRecord(KQ_CharacterCtrl vChar)
    {
        var vMSG = vChar.a_vTriggerCtrl.OrNull()?.ToCC_ENTER(vChar) ?? new CC_ENTER(vChar.GetCC_UNIT_DATA());
        (vMSG.m_lUnitID, vMSG.m_btTEAM, vMSG.m_bAuto) = (vChar.m_lUnitID, vChar.m_btTEAM, vChar.a_isAutoPlay);
        (vMSG.m_iKillCount, vMSG.m_iDeathCount, vMSG.m_lDamage) = (vChar.m_iKILL, vChar.m_iDEATH, vChar.m_lDAMAGE);
        vMSG.m_lHostID = KQ_ResMGR.a_inst.a_lMercenaryHost;
        vMSG.m_bMercenarySkill = vChar.a_vUnitBaseDB?.a_bUseMercenarySKILL == true;
        vChar.a_vCharacterDB?.WriteToRecord(vMSG);
        KQ_CharacterDB.WriteBuffs(vChar.a_vBuffCMD, vMSG.m_vBuffChar);
        return vMSG;
    }

    private static Vector3 FiniteOrZero(Vector3 vValue) => KQ_UnitBase.IsPlausible(vValue) ? vValue : Vector3.Zero;

    private KQ_CharacterCtrl? CreateEntrant(CC_ENTER vMSG)
    {
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, vMSG.m_iClassID) is not { } vClass)
            return null;

        var vDB = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        RevCoreLevel(vDB);
        vDB.ReadFromRecord(vMSG);
        var vDATA = vMSG.m_vDATA;
        var vPOS = FiniteOrZero(new Vector3(vDATA.m_fPosX, vDATA.m_fPosY, vDATA.m_fPosZ));
        var vROT = FiniteOrZero(new Vector3(vDATA.m_fRotX, vDATA.m_fRotY, vDATA.m_fRotZ));
        if (
            CreateUnit(vDB, null, KQ_UnitType.Char, Vector3.Zero, vPOS, vROT, vMSG.m_bReply, 0).OrNull()
            is not KQ_CharacterCtrl vChar
        )
        {
            return null;
        }

        (vChar.m_eTriggerUnitTYPE, vChar.a_eNetHostTYPE) = (KQ_TriggerUnitType.Char, KQ_NetOBJType.Char);
        (vChar.m_lUnitID, vChar.m_btTEAM, vChar.m_bBot, vChar.a_bIsAutoUNIT) = (
            vMSG.m_lUnitID,
            vMSG.m_btTEAM,
            vMSG.m_bBot,
            vMSG.m_bAuto
        );
        (vChar.m_strNickName, vChar.m_strGuildName, vChar.m_iGuildSymbolID) = (
            vMSG.m_strNickName,
            vMSG.m_strGuildName,
            vMSG.m_iGuildSymbolID
        );
        (vChar.m_iKILL, vChar.m_iDEATH, vChar.m_lDAMAGE) = (vMSG.m_iKillCount, vMSG.m_iDeathCount, vMSG.m_lDamage);
        vChar.a_eRelationType = Mode.IsFreeForAll
            ? KQ_RelationType.enemy
            : Mode.RelationOf(vMSG.m_btTEAM, m_vMainChar!.m_btTEAM);
        vChar.OnCC_UNIT_DATA(vDATA, true);

        // Whatever his level: all clients must start to count from the same life.
        vChar.SetHP(Math.Clamp(vDATA.m_iHP, 0, Math.Max(0, vChar.a_iMaxHP)));
        if (vChar.IsDie())
            vChar.ResetAnimation(KQ_AnimatableUnit.m_iAnimDead, KQ_AnimatableUnit.m_iBlendNone);

        RegCHAR(vChar, vMSG.m_lHostID, vMSG.m_bMercenarySkill);
        if (vChar.m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
            InitEntrantPlate(vPlate, vMSG, ShowsGuildOf(vChar));

        ShowTeam(vChar);
        AsStage.OrNull()?.SetCharBuff(vMSG.m_lUnitID, vMSG.m_vBuffChar);
        vChar.a_vNetstick.InitDIR(vChar.Owner.Rotation, vPOS);
        vChar.a_vNetstick.ResetUseNET(true);
        vMSG.m_vTRIGGERs.ForEach(vLive => OnCC_TRIGGER(vChar, vLive.m_vTrigger, vLive.m_iTriggerID));
        vMSG.m_vACTIONs.ForEach(vLive => OnCC_ACTION(vChar, vLive.m_vAction, vLive.m_iActionID, false));
        if (vMSG.m_bReply)
            vChar.OnFirstEnter();

        return vChar;
    }

    private void InitEntrantPlate(KQ_DynamicGaugeCtrl vPlate, CC_ENTER vMSG, bool bGuild)
    {
        vPlate.SetNameLabel(vMSG.m_strNickName);
        vPlate.a_eStageTyep = a_eStageType;
        if (this is KQ_SquareUI)
        {
            vPlate.ResetGuildInfo(
                vMSG.m_strGuildName,
                vMSG.m_iGuildSymbolID,
                (KQ_GuildLeague)vMSG.m_iGuildLeague,
                bGuild
            );
        }
        else if (this is KQ_PlayUI)
        {
            vPlate.ResetGuildInfo(vMSG.m_strGuildName, vMSG.m_iGuildSymbolID, bGuild);
        }

        UseTeamMark(vPlate);
        vPlate.ResetMercenaryTitle(
            this is KQ_SquareUI or KQ_PlayUI { a_bIsField: true } ? vMSG.m_strMercenaryTitle : ""
        );
    }

    // PERF: a full room answers in turn, so that the newcomer builds a few figures a frame and no record has to wait
    // for one.
    private IEnumerator AnswerEntrant(long lUnitID)
    {
        var iTurn = m_dicCHARs.Keys.Count(lID => lID != lUnitID && lID < m_vMainChar!.m_lUnitID) / AnswersAtOnce;
        for (var fDue = Time.UnscaledNow + iTurn * SecondsOfATurn; Time.UnscaledNow < fDue; )
            yield return null;

        SendCC_ENTER(lUnitID);
        if (GetBotChar(0).Exists())
            BotSendCC_ENTER(lUnitID);

        SendCC_BATTLE_INFO(AsStage, lUnitID);
        SendCC_FREE_FIGHT_DATA(lUnitID);
    }
}
