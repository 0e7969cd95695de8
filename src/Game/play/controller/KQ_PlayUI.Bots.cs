namespace Orvane.Game;

// Bots: heroes that this client's AI plays beside the player's own hero, as companions or opponents.
public partial class KQ_PlayUI
{
    // Heroes within this distance of the winner are moved out of the picture of the victory.
    private const float CloseUpReach = 8;

    // Places behind the winner. The right side has less space, because the result window covers the right half of the
    // screen.
    private const float ToTheRight = 0.7f;
    private const float ToTheLeft = 1.5f;
    private const float BehindWinner = 0.6f;

    // Team of all bots. In a fight against a bot, the player's hero is in the other team.
    private const byte BotTeam = 1;

    /// <summary>Creates the bots that the player has chosen before the stage, in modes that have bots.</summary>
    public virtual void InitBOTs()
    {
        m_vCharacterBOTs = null;
        if (!Mode.BringsBots || KQ_ResMGR.a_inst.a_vBOTs is not { Length: > 0 } vBOTs)
            return;

        m_vCharacterBOTs = new KQ_CharacterCtrl?[vBOTs.Length];

        // Bots can be allies or opponents, so the player's hero needs a side, too.
        m_vMainChar.OrNull()?.a_eRelationType = KQ_RelationType.alliance;
        for (var i = 0; i < vBOTs.Length; i++)
        {
            var vBot = CreateBot(vBOTs[i]);
            m_vCharacterBOTs[i] = vBot;
            if (!vBot.Exists())
                continue;

            InitBotDisplay(vBot, i);

            // As for players, the ancient skill begins with a cooldown in some modes.
            DelayAncientSkill(vBot.a_vUnitBaseDB);
        }
    }

    /// <summary>Sends the companions of a raid towards a random mark in the scene.</summary>
    public void MoveTo()
    {
        var vMarks = a_dicUNIT.Where(vEntry => IsMark(vEntry.Key, vEntry.Value)).ToList();
        if (vMarks.Count == 0)
            return;

        var vGoal = vMarks[LocalRandom.Range(0, vMarks.Count)].Value.Owner.Position;
        foreach (var vBot in m_vCharacterBOTs ?? [])
            vBot.OrNull()?.PickAutoTarget(vGoal);
    }

    /// <summary>Returns whether a unit is a mark. All units of the scene are marks, except for the first one.</summary>
    private static bool IsMark(int iID, KQ_UnitBase vUnit)
    {
        var iFirstSceneUnit = KQ_Util.GetUnitBaseID(KQ_UnitType.Scene);
        return vUnit.m_eUnitTYPE == KQ_UnitType.Scene && iID > iFirstSceneUnit;
    }

    /// <summary>
    /// Places companions and allies behind the winner, because they would stand between the winner and the camera. Does
    /// nothing if players have fought each other.
    /// </summary>
    /// <param name="vLeader">Position of the winner.</param>
    /// <param name="fBearing">Direction in which the camera looks, in degrees.</param>
    public void LineUpParty(Vector3 vLeader, float fBearing)
    {
        if (Mode.IsPvp)
            return;

        var vNearAllies = m_dicCHARs.Values.Where(vChar =>
            vChar != m_vMainChar && Vector3.Distance(vChar.Owner.Position, vLeader) < CloseUpReach
        );

        var vCameraTurn = Rotations.FromEuler(new(0, fBearing, 0));
        var fTowardsCamera = fBearing + 180;

        // A player has either bots or other players as companions.
        KQ_CharacterCtrl?[] vParty = m_vCharacterBOTs ?? [.. vNearAllies];
        foreach (var (iPlace, vChar) in vParty.Index())
        {
            if (!vChar.Exists() || vChar.IsDie())
                continue;

            // An ally is moved by another client. Ignore the positions that it still sends, and release the ally's
            // joystick.
            vChar.a_bPosed = true;
            vChar.ResetNetstick(vNetstick: null);

            vChar.ResetPOS(vLeader + Vector3.Transform(PlaceBehindWinner(iPlace), vCameraTurn));
            vChar.ResetROT(new(0, fTowardsCamera, 0));
        }
    }

    /// <summary>
    /// Returns a place behind the winner, as the camera sees it. Two heroes form a row, one on each side.
    /// </summary>
    private static Vector3 PlaceBehindWinner(int iPlace)
    {
        var iRow = iPlace / 2 + 1;
        var isRightSide = iPlace % 2 == 0;
        var fToRight = (isRightSide ? ToTheRight : -ToTheLeft) * iRow;
        return new(fToRight, 0, BehindWinner + iRow);
    }

    /// <summary>Stops the bots' fight after a victory.</summary>
    internal void StopBots()
    {
        foreach (var vBot in m_vCharacterBOTs ?? [])
            vBot.OrNull()?.a_vCharacterDB?.a_eAutoType = KQ_AutoPlayType.none;
    }

    /// <summary>Lets the main character stay near the first bot while the AI plays them.</summary>
    public void ResetAutoNavBOT() =>
        m_vMainChar.OrNull()?.ResetAutoNavBASE(m_vCharacterBOTs?.FirstOrDefault(vBot => vBot.Exists()));

    /// <summary>
    /// Creates the hero record of a bot, with its items, skills and stats. Returns null if its class does not exist.
    /// </summary>
    private KQ_CharacterDB? CreateBotRecord(KQ_BOT vBOT)
    {
        if (KQ_ClassData.GetClassData(vBOT.a_eBotClassType) == null)
            return null;

        // Copies, because the bot must not change the ancient sets of the player whom it imitates.
        var vAncientSets = vBOT
            .a_vANCIENTs?.OfType<KQ_AncientForce>()
            .Select(vSet => new KQ_AncientForce(vSet.a_iSetGroupID, vSet.a_bApplying, vSet.a_bLiberate));
        var vRecord = KQ_CharacterDB.CreateDB(
            vBOT.a_vBotITEMs,
            vSKILLs: null,
            vBOT.a_vBOTCOSTUMEs,
            [.. vAncientSets ?? []],
            vBOT.a_lBotExp,
            (byte)vBOT.a_eBotClassType,
            vBOT.a_eGearSet
        );
        vRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        vRecord.a_bUseAutoAncientSKILL = true;
        FillBagAndEquipSkills(vRecord, vBOT);

        // Some stages give all heroes the same core level, so that they are equally strong.
        RevCoreLevel(vRecord);
        vRecord.UpdateSTATs();
        return vRecord;
    }

    /// <summary>Adds the bot's equipped items to its inventory, and equips its skills.</summary>
    private static void FillBagAndEquipSkills(KQ_CharacterDB vRecord, KQ_BOT vBOT)
    {
        foreach (var vGear in vBOT.a_vBotITEMs?.OfType<KQ_GearItem>() ?? [])
            vRecord.AddITEM(vGear, bNew: false);

        foreach (var vSkill in vBOT.a_vBOTSKILLs?.OfType<KQ_CharSkillBase>() ?? [])
        {
            vRecord.AddSKILL(vSkill, bOverwrite: true);
            if (vSkill.GetSkillGROUP() != KQ_SkillGroup.Active_Ancient)
                vRecord.EquipSkill(vSkill);
        }

        // Equips the ancient skill, which the hero has only after all items of the ancient set have been added.
        vRecord.AncientActiveCheck(vRecord);
    }

    /// <summary>Creates a bot's hero in the stage, with name and guild. Returns null if that fails.</summary>
    private KQ_CharacterCtrl? CreateBot(KQ_BOT vData)
    {
        var vUnit = CreateUnit(
            CreateBotRecord(vData),
            vSpawn: null,
            KQ_UnitType.Char,
            vBasePOS: Vector3.Zero,
            vData.a_vPosition,
            vData.a_vRotation,
            bDoSpawnANI: Mode.IsPvp,
            iInstID: 0
        );
        if (vUnit.OrNull() is not KQ_CharacterCtrl vBot)
            return null;

        // A player's hero is known by the account number. A bot has none, so use the number that this screen gave it.
        vBot.m_lUnitID = vBot.a_iID;

        // This client controls the bot.
        vBot.m_lHostID = Account.a_lSerialNO;
        vBot.m_eTriggerUnitTYPE = KQ_TriggerUnitType.Char;
        vBot.a_eNetHostTYPE = KQ_NetOBJType.Unit;
        vBot.a_strNickName = vData.a_strBotNickName;
        vBot.m_strGuildName = vData.a_strGuildName;
        vBot.m_iGuildSymbolID = vData.a_iGuildSymbolID;
        vBot.a_eRelationType = vData.a_eRelationType;
        vBot.a_vTeam = BotTeam;

        var vPlate = vBot.a_vDynamicGaugeCtrl.OrNull();
        vPlate?.SetNameLabel(vData.a_strBotNickName);
        vPlate?.ResetGuildInfo(vData.a_strGuildName, vData.a_iGuildSymbolID, isShown: true);
        return vBot;
    }

    /// <summary>Shows a bot in the in-game display: as the opponent of a duel, or as a member of the party.</summary>
    private void InitBotDisplay(KQ_CharacterCtrl vBot, int iIndex)
    {
        if (Mode.IsPvp)
        {
            // The opponent follows the player's hero.
            vBot.ResetAutoNavBASE(m_vMainChar);
            vBot.a_vDynamicGaugeCtrl.OrNull()?.ResetTeamColor(BotTeam);
            a_vGamePanel.OrNull()?.ResetBotUI(vBot, iIndex);
        }
        else
        {
            // Members of the party need no team mark.
            vBot.a_vDynamicGaugeCtrl.OrNull()?.a_UseSymbol = false;
            a_vGamePanel
                .OrNull()
                ?.ResetPartyMemberDATA(vBot, isBot: true, lHostID: 0, lMercenaryID: 0, bMercenarySkill: true);
        }
    }

    /// <summary>Among other players, a hero's ancient skill is not ready from the start. Starts its cooldown.</summary>
    private void DelayAncientSkill(KQ_UnitBaseDB? vHero)
    {
        if (Mode.HasOtherPlayers)
            vHero?.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
    }
}
