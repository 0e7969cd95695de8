namespace Orvane.Game;

// The characters that this client plays besides the player's own: companions and opponents.
public partial class KQ_PlayUI
{
    private const float CloseUpReach = 8;

    public virtual void InitBOTs()
    {
        m_vCharacterBOTs = null;
        if (!Mode.BringsBots || KQ_ResMGR.a_inst.a_vBOTs is not { Length: > 0 } vBOTs)
            return;

        m_vCharacterBOTs = new KQ_CharacterCtrl?[vBOTs.Length];
        m_vMainChar.OrNull()?.a_eRelationType = KQ_RelationType.alliance;
        for (var i = 0; i < vBOTs.Length; i++)
        {
            if ((m_vCharacterBOTs[i] = CreateBot(vBOTs[i])).OrNull() is { } vBot)
                GiveRole(vBot, i);
        }
    }

    /// <summary>Sends a raid's companions off towards one of the scene's marks.</summary>
    public void MoveTo()
    {
        var iFirst = KQ_Util.GetUnitBaseID(KQ_UnitType.Scene) + 1;
        var vMarks = a_dicUNIT
            .Where(vEntry => vEntry.Key >= iFirst && vEntry.Value.m_eUnitTYPE == KQ_UnitType.Scene)
            .ToList();
        if (vMarks.Count == 0)
            return;

        var vGoal = vMarks[LocalRandom.Range(0, vMarks.Count)].Value.Owner.Position;
        foreach (var vBot in m_vCharacterBOTs ?? [])
            vBot.OrNull()?.PickAutoTarget(vGoal);
    }

    /// <summary>
    /// Companions and allies would stand between the winner and the camera, so they take their places behind him.
    /// </summary>
    /// <param name="fBearing">The way that the camera looks.</param>
    public void LineUpParty(Vector3 vLeader, float fBearing)
    {
        if (Mode.IsPvp)
            return;

        var vAllies = m_dicCHARs.Values.Where(vOne =>
            vOne != m_vMainChar && Vector3.Distance(vOne.Owner.Position, vLeader) < CloseUpReach
        );
        foreach (var (iPlace, vBot) in (m_vCharacterBOTs ?? [.. vAllies]).Index())
        {
            if (!vBot.Exists() || vBot.IsDie())
                continue;

            // His own game goes on steering an ally, and would take him back to where he stands there.
            vBot.a_bPosed = true;
            vBot.ResetNetstick(null);
            var iRow = iPlace / 2 + 1;
            var vPlace = new Vector3((iPlace % 2 == 0 ? 0.7f : -1.5f) * iRow, 0, 0.6f + iRow);
            vBot.ResetPOS(vLeader + Vector3.Transform(vPlace, Rotations.FromEuler(new(0, fBearing, 0))));
            vBot.ResetROT(new(0, fBearing + 180, 0));
        }
    }

    /// <summary>Companions have nothing more to fight.</summary>
    internal void DisarmBots() =>
        Array.ForEach(m_vCharacterBOTs ?? [], vBot =>
            vBot.OrNull()?.a_vCharacterDB?.a_eAutoType = KQ_AutoPlayType.none
        );

    public void ResetAutoNavBOT() =>
        m_vMainChar.OrNull()?.ResetAutoNavBASE(m_vCharacterBOTs?.FirstOrDefault(vBot => vBot.Exists()));

    private KQ_CharacterDB? RecordOf(KQ_BOT vBOT)
    {
        if (KQ_ClassData.GetClassData(vBOT.a_eBotClassType) == null)
            return null;

        var vForces = vBOT
            .a_vANCIENTs?.OfType<KQ_AncientForce>()
            .Select(vForce => new KQ_AncientForce(vForce.a_iSetGroupID, vForce.a_bApplying, vForce.a_bLiberate));
        var vDB = KQ_CharacterDB.CreateDB(
            vBOT.a_vBotITEMs,
            null,
            vBOT.a_vBOTCOSTUMEs,
            [.. vForces ?? []],
            vBOT.a_lBotExp,
            (byte)vBOT.a_eBotClassType,
            vBOT.a_eGearSet
        );
        (vDB.a_eAutoType, vDB.a_bUseAutoAncientSKILL) = (KQ_AutoPlayType.use_active, true);
        foreach (var vGear in vBOT.a_vBotITEMs?.OfType<KQ_GearItem>() ?? [])
            vDB.AddITEM(vGear, false);

        foreach (var vSkill in vBOT.a_vBOTSKILLs?.OfType<KQ_CharSkillBase>() ?? [])
        {
            vDB.AddSKILL(vSkill, true);
            if (vSkill.GetSkillGROUP() != KQ_SkillGroup.Active_Ancient)
                vDB.EquipSkill(vSkill);
        }

        vDB.AncientActiveCheck(vDB);
        RevCoreLevel(vDB);
        vDB.UpdateSTATs();
        return vDB;
    }

    private KQ_CharacterCtrl? CreateBot(KQ_BOT vBOT)
    {
        var vUnit = CreateUnit(
            RecordOf(vBOT),
            null,
            KQ_UnitType.Char,
            Vector3.Zero,
            vBOT.a_vPosition,
            vBOT.a_vRotation,
            Mode.IsPvp,
            0
        );
        if (vUnit.OrNull() is not KQ_CharacterCtrl vBot)
            return null;

        vBot.m_lUnitID = vBot.a_iID;
        vBot.m_eTriggerUnitTYPE = KQ_TriggerUnitType.Char;
        vBot.a_eNetHostTYPE = KQ_NetOBJType.Unit;
        vBot.a_strNickName = vBOT.a_strBotNickName;
        vBot.m_strGuildName = vBOT.a_strGuildName;
        vBot.m_iGuildSymbolID = vBOT.a_iGuildSymbolID;
        vBot.a_eRelationType = vBOT.a_eRelationType;
        vBot.m_lHostID = Account.a_lSerialNO;
        vBot.a_vTeam = 1;
        vBot.a_vDynamicGaugeCtrl.OrNull()?.SetNameLabel(vBOT.a_strBotNickName);
        vBot.a_vDynamicGaugeCtrl.OrNull()
            ?.ResetGuildInfo(vBOT.a_strGuildName, vBOT.a_iGuildSymbolID, ShowsGuildOf(vBot));
        return vBot;
    }

    private void GiveRole(KQ_CharacterCtrl vBot, int iIndex)
    {
        if (Mode.IsPvp)
        {
            vBot.ResetAutoNavBASE(m_vMainChar);
            vBot.a_vDynamicGaugeCtrl.OrNull()?.ResetTeamColor(1);
            a_vGamePanel.OrNull()?.ResetBotUI(vBot, iIndex);
        }
        else
        {
            vBot.a_vDynamicGaugeCtrl.OrNull()?.a_UseSymbol = false;
            a_vGamePanel.OrNull()?.ResetPartyMemberDATA(vBot, isBot: true, 0, 0, bMercenarySkill: true);
        }

        if (Mode.HasOtherPlayers)
            vBot.a_vUnitBaseDB?.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
    }
}
