namespace Orvane.Game;

// Introduction of players. A player who enters a room sends their hero to all others. These create the hero, and send
// their own ones back.
public partial class KQ_UIBaseMMO
{
    // In a full room, the players reply in groups, one group after the other.
    private const int PlayersPerGroup = 3;
    private const float SecondsBetweenGroups = 0.05f;

    /// <summary>Receiver of messages for the whole room.</summary>
    private const long WholeRoom = 0;

    private KQ_PlayUI? AsStage => this as KQ_PlayUI;

    /// <summary>
    /// Loads the models of all classes. PERF: loading one takes longer than a frame, so it is done while the scene
    /// opens, and not when a player enters.
    /// </summary>
    public void PreloadHeroModels()
    {
        for (var eClass = KQ_ClassType.burster; eClass < KQ_ClassType.count; eClass++)
        {
            if (KQ_ClassData.GetClassData(eClass) is { } vClass)
                KQ_ResMGR.a_inst.Load<SceneObject>(vClass.a_strModel);
        }
    }

    /// <summary>Introduces the player's hero.</summary>
    /// <param name="lTargetID">ID of one player, or 0 for the whole room. The whole room is also asked to
    /// reply.</param>
    public virtual void SendCC_ENTER(long lTargetID)
    {
        if (m_vMainChar.OrNull() is not { } vHero || CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        // The message contains the team, so the hero must have it before.
        TakeOverTeam(vHero, vRoom);
        var vRecord = CreateEnterRecord(vHero);
        FillGuild(vRecord);
        vRecord.m_strNickName = Account.a_strNickName;

        // Only players who have just entered introduce themselves to the whole room. They ask all others to reply.
        var isForWholeRoom = lTargetID <= WholeRoom;
        vRecord.m_bReply = isForWholeRoom;
        Mode.FillEnterRecord(vRecord);
        vRecord.m_strMercenaryTitle = GetTitle(vHero);

        vRoom.SendCS_BROADCASTING(lTargetID, vRecord);

        // Also send the position to which automatic play returns, and the state of the stick.
        vRoom.SendCS_BROADCASTING(lTargetID, vHero.GetCC_FIXLOCATION());
        m_vNetstick.SendCC_JOYCMD(vHero, lTargetID);
    }

    /// <summary>
    /// Handles the introduction of another player or of a bot. Always creates a new hero, and removes the old one at
    /// the end of the frame.
    /// </summary>
    public virtual void OnCC_ENTER(CC_ENTER vMSG)
    {
        if (!m_vMainChar.Exists() || vMSG.m_lUnitID == m_vMainChar.m_lUnitID)
            return;

        // Players who have just arrived ask for a reply. Those who reply were here before.
        var isAskingForReply = vMSG.m_bReply;
        var isNewcomer = isAskingForReply && this is not KQ_SquareUI && !FindCHAR(vMSG.m_lUnitID).Exists();
        if (isNewcomer)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, vMSG.m_strNickName);

        // With bEnableUI, the gauges in the panel stay. They will show the new hero.
        RemoveCHAR(vMSG.m_lUnitID, bEnableUI: true);
        if (CreateHeroOfOtherPlayer(vMSG).OrNull() is not { } vHero)
            return;

        if (isAskingForReply)
            Start(ReplyToEntrant(vMSG.m_lUnitID));

        // In some battles, nobody can hit newcomers for a few seconds.
        if (isNewcomer && SparesNewcomers)
            vHero.EnableImmotal();
    }

    /// <summary>
    /// Called when a player in the town has changed their gear. The message also comes back to its sender, which then
    /// knows that the other players see the change.
    /// </summary>
    public virtual void OnCC_EQUIPINFO(CC_EQUIPITEMINFO vMSG)
    {
        if (this is not KQ_SquareUI)
            return;

        var isOwnMessage = vMSG.m_lUnitID == Account.a_lSerialNO;
        if (isOwnMessage)
        {
            // These are the items that the others had not seen yet.
            KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Clear();
        }
        else if (FindCHAR(vMSG.m_lUnitID).OrNull() is { a_vCharacterDB: { } vDB } vHero)
        {
            vDB.ReadGear(vMSG);
            vHero.ResetGEARs();
        }
    }

    /// <summary>Called when a player has left the room.</summary>
    public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
    {
        if (vRecord.lUserID == m_vMainChar.OrNull()?.m_lUnitID)
            return;

        if (this is not KQ_SquareUI && FindCHAR(vRecord.lUserID).OrNull() is { m_bBot: false } vHero)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeLeave, vHero.m_strNickName);

        RemoveCHAR(vRecord.lUserID, bEnableUI: false);
    }

    /// <summary>
    /// Shows the colour of a hero's team on the name plate, but only where teams fight each other. Among allies, the
    /// colour of team 1 would look like that of an enemy.
    /// </summary>
    protected void ShowTeam(KQ_CharacterCtrl? vChar)
    {
        if (Mode.IsPvp)
            vChar.OrNull()?.m_vDynamicGaugeCtrl.OrNull()?.ResetTeamColor(vChar!.m_btTEAM);
    }

    private static Vector3 PlausibleOrZero(Vector3 vValue) => KQ_UnitBase.IsPlausible(vValue) ? vValue : Vector3.Zero;

    /// <summary>Returns the title of a hero, or an empty string.</summary>
    private static string GetTitle(KQ_CharacterCtrl vHero)
    {
        var isChanged = true;
        return vHero.a_vCharacterDB?.GetCurrentTitle(ref isChanged, vChosen: null) ?? "";
    }

    /// <summary>Creates a message with the state, gear, skills and buffs of a hero.</summary>
    private static CC_ENTER CreateEnterRecord(KQ_CharacterCtrl vHero)
    {
        // A hero can have triggers and actions of the level script. The message contains them as well.
        var vRecord = vHero.a_vTriggerCtrl.OrNull()?.ToCC_ENTER(vHero) ?? new CC_ENTER(vHero.GetCC_UNIT_DATA());
        vRecord.m_lUnitID = vHero.m_lUnitID;
        vRecord.m_btTEAM = vHero.m_btTEAM;
        vRecord.m_bAuto = vHero.a_isAutoPlay;
        vRecord.m_iKillCount = vHero.m_iKILL;
        vRecord.m_iDeathCount = vHero.m_iDEATH;
        vRecord.m_lDamage = vHero.m_lDAMAGE;

        // If the hero is a mercenary: who has hired them, and whether they may use their skills.
        vRecord.m_lHostID = KQ_ResMGR.a_inst.a_lMercenaryHost;
        vRecord.m_bMercenarySkill = vHero.a_vUnitBaseDB?.a_bUseMercenarySKILL == true;

        vHero.a_vCharacterDB?.WriteToRecord(vRecord);
        KQ_CharacterDB.WriteBuffs(vHero.a_vBuffCMD, vRecord.m_vBuffChar);
        return vRecord;
    }

    private static void FillGuild(CC_ENTER vMSG)
    {
        // The account can still contain a guild that the player has left.
        var hasLeftGuild = Account.a_vGuildPersonalInfo.a_iDeletedSecond != 0;
        var vShownGuild = hasLeftGuild ? null : Account.a_vGuild;
        vMSG.m_strGuildName = vShownGuild?.a_strGuildName ?? "";
        vMSG.m_iGuildSymbolID = vShownGuild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol;
        vMSG.m_iGuildLeague = (int?)Account.a_vGuild?.a_eLeague ?? 0;
    }

    /// <summary>Gives the player's hero the team that the room has assigned.</summary>
    private void TakeOverTeam(KQ_CharacterCtrl vHero, KQ_Session vRoom)
    {
        if (vHero.m_btTEAM == vRoom.a_btTEAM)
            return;

        vHero.m_btTEAM = vRoom.a_btTEAM;
        if (this is not KQ_SquareUI)
            ShowTeam(vHero);
    }

    /// <summary>
    /// Creates the hero of another player or a bot, as the message describes it. Returns null for an unknown class.
    /// </summary>
    private KQ_CharacterCtrl? CreateHeroOfOtherPlayer(CC_ENTER vMSG)
    {
        if (CreateUnitOfOtherPlayer(vMSG) is not { } vHero)
            return null;

        CopyIdentity(vMSG, vHero);
        vHero.a_eRelationType = Mode.IsFreeForAll
            ? KQ_RelationType.enemy
            : Mode.RelationOf(vMSG.m_btTEAM, m_vMainChar!.m_btTEAM);

        // This can give the hero a new level, which restores all health. So the right health comes after it.
        vHero.OnCC_UNIT_DATA(vMSG.m_vDATA, bCharEnter: true);
        TakeOverHealth(vMSG, vHero);
        RegCHAR(vHero, vMSG.m_lHostID, vMSG.m_bMercenarySkill);

        if (vHero.m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
            InitPlateOfOtherPlayer(vPlate, vMSG);

        ShowTeam(vHero);

        AsStage.OrNull()?.SetCharBuff(vMSG.m_lUnitID, vMSG.m_vBuffChar);
        ConnectStick(vMSG, vHero);
        TakeOverTriggersAndActions(vMSG, vHero);

        // Plays an effect for players who have just entered. Only they ask for a reply.
        if (vMSG.m_bReply)
            vHero.OnFirstEnter();

        return vHero;
    }

    /// <summary>All clients must have the same health of a hero, because they count the same hits.</summary>
    private static void TakeOverHealth(CC_ENTER vMSG, KQ_CharacterCtrl vHero)
    {
        vHero.SetHP(Math.Clamp(vMSG.m_vDATA.m_iHP, 0, Math.Max(0, vHero.a_iMaxHP)));
        if (vHero.HasNoHealth)
            vHero.ResetAnimation(KQ_AnimatableUnit.m_iAnimDead, KQ_AnimatableUnit.m_iBlendNone);
    }

    /// <summary>From now on, the messages about the other player's stick move the hero.</summary>
    private static void ConnectStick(CC_ENTER vMSG, KQ_CharacterCtrl vHero)
    {
        vHero.a_vNetstick.InitDIR(vHero.Owner.Rotation, GetPosition(vMSG));
        vHero.a_vNetstick.ResetUseNET(true);
    }

    private static Vector3 GetPosition(CC_ENTER vMSG) =>
        PlausibleOrZero(new Vector3(vMSG.m_vDATA.m_fPosX, vMSG.m_vDATA.m_fPosY, vMSG.m_vDATA.m_fPosZ));

    private static Vector3 GetRotation(CC_ENTER vMSG) =>
        PlausibleOrZero(new Vector3(vMSG.m_vDATA.m_fRotX, vMSG.m_vDATA.m_fRotY, vMSG.m_vDATA.m_fRotZ));

    /// <summary>Creates the unit with its gear and skills. Returns null for an unknown class.</summary>
    private KQ_CharacterCtrl? CreateUnitOfOtherPlayer(CC_ENTER vMSG)
    {
        var vClass = KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, vMSG.m_iClassID);
        if (vClass == null)
            return null;

        var vHero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);

        // In some stages, all heroes get the same level. ReadFromRecord calculates their stats with it.
        RevCoreLevel(vHero);
        vHero.ReadFromRecord(vMSG);

        // Only players who have just arrived, or come back into play, ask for a reply. In the waiting room of a live
        // raid, all heroes have the same pose, which is their spawn animation.
        var hasSpawnAnimation = vMSG.m_bReply || this is KQ_RealTimeRaidUI;
        var vUnit = CreateUnit(
            vHero,
            vSpawn: null,
            KQ_UnitType.Char,
            vBasePOS: Vector3.Zero,
            GetPosition(vMSG),
            GetRotation(vMSG),
            bDoSpawnANI: hasSpawnAnimation,
            iInstID: 0
        );
        return vUnit.OrNull() as KQ_CharacterCtrl;
    }

    /// <summary>Gives a hero the name, the team, the guild and the results of its player.</summary>
    private static void CopyIdentity(CC_ENTER vMSG, KQ_CharacterCtrl vHero)
    {
        vHero.m_eTriggerUnitTYPE = KQ_TriggerUnitType.Char;
        vHero.a_eNetHostTYPE = KQ_NetOBJType.Char;
        vHero.m_lUnitID = vMSG.m_lUnitID;
        vHero.m_btTEAM = vMSG.m_btTEAM;
        vHero.m_bBot = vMSG.m_bBot;
        vHero.a_bIsAutoUNIT = vMSG.m_bAuto;
        vHero.m_strNickName = vMSG.m_strNickName;
        vHero.m_strGuildName = vMSG.m_strGuildName;
        vHero.m_iGuildSymbolID = vMSG.m_iGuildSymbolID;
        vHero.m_iKILL = vMSG.m_iKillCount;
        vHero.m_iDEATH = vMSG.m_iDeathCount;
        vHero.m_lDAMAGE = vMSG.m_lDamage;
    }

    /// <summary>Takes over the hero's triggers and actions, without running the actions again.</summary>
    private void TakeOverTriggersAndActions(CC_ENTER vMSG, KQ_CharacterCtrl vHero)
    {
        foreach (var vEntry in vMSG.m_vTRIGGERs)
            OnCC_TRIGGER(vHero, vEntry.m_vTrigger, vEntry.m_iTriggerID);

        foreach (var vEntry in vMSG.m_vACTIONs)
            OnCC_ACTION(vHero, vEntry.m_vAction, vEntry.m_iActionID, bDoAction: false);
    }

    /// <summary>Fills the name plate of another player's hero.</summary>
    private void InitPlateOfOtherPlayer(KQ_DynamicGaugeCtrl vPlate, CC_ENTER vMSG)
    {
        vPlate.SetNameLabel(vMSG.m_strNickName);
        vPlate.a_eStageTyep = a_eStageType;

        // Only the town shows the league of a guild.
        if (this is KQ_SquareUI)
        {
            var eLeague = (KQ_GuildLeague)vMSG.m_iGuildLeague;
            vPlate.ResetGuildInfo(vMSG.m_strGuildName, vMSG.m_iGuildSymbolID, eLeague, isShown: true);
        }
        else if (this is KQ_PlayUI)
        {
            vPlate.ResetGuildInfo(vMSG.m_strGuildName, vMSG.m_iGuildSymbolID, isShown: true);
        }

        HideTeamMarkIfUnused(vPlate);
        vPlate.ResetMercenaryTitle(ShowsTitles ? vMSG.m_strMercenaryTitle : "");
    }

    private void HideTeamMarkIfUnused(KQ_DynamicGaugeCtrl vPlate)
    {
        if (Mode.MarksTeams)
            return;

        vPlate.a_UseSymbol = false;
        vPlate.a_vActiveSymbol = false;
    }

    /// <summary>
    /// Introduces this client's heroes to a player who has just entered. PERF: in a full room, the players wait for
    /// their turn, so that the other client creates only a few heroes in each frame.
    /// </summary>
    private IEnumerator ReplyToEntrant(long lUnitID)
    {
        // The players reply in the order of their IDs.
        var iPlayersBefore = m_dicCHARs.Keys.Count(lID => lID != lUnitID && lID < m_vMainChar!.m_lUnitID);
        var iGroup = iPlayersBefore / PlayersPerGroup;
        var fTimeOfReply = Time.UnscaledNow + iGroup * SecondsBetweenGroups;
        while (Time.UnscaledNow < fTimeOfReply)
            yield return null;

        SendCC_ENTER(lUnitID);
        var hasBot = GetBotChar(iIndex: 0).Exists();
        if (hasBot)
            BotSendCC_ENTER(lUnitID);

        SendCC_BATTLE_INFO(AsStage, lUnitID);
        SendCC_FREE_FIGHT_DATA(lUnitID);
    }
}
