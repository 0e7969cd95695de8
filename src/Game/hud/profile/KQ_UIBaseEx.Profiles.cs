namespace Orvane.Game;

// Characters that are only displayed, such as in another player's profile.
public partial class KQ_UIBaseEx
{
    /// <summary>
    /// Creates another player's hero for their profile, or returns null if its class or model is unknown.
    /// </summary>
    /// <param name="vPlayer">The player's data. The type also describes heroes that the AI plays.</param>
    protected KQ_CharacterCtrl? CreateProfileHero(KQ_BOT vPlayer)
    {
        if (KQ_ClassData.GetClassData(vPlayer.m_eBotClassType) == null)
            return null;

        var vHero = CreateFigure(CreateProfileRecord(vPlayer));
        if (vHero == null)
            return null;

        vHero.a_bUseNavMesh = false;
        vHero.m_strNickName = vPlayer.m_strBotNickName;
        vHero.m_strGuildName = vPlayer.m_strGuildName;
        vHero.m_iGuildSymbolID = vPlayer.m_iGuildSymbolID;

        // Removes the plate with the name above the hero.
        vHero.a_vDynamicGaugeCtrl?.ExeuteDeleteDelegate();
        return vHero;
    }

    /// <summary>
    /// Creates a hero in the menu's pose. Returns null if the model is missing. A unit that is not a hero is removed
    /// again, and also gives null.
    /// </summary>
    private KQ_CharacterCtrl? CreateFigure(KQ_CharacterDB vRecord)
    {
        var vUnit = CreateInMenuPose(() =>
            CreateUnit(
                vRecord,
                vSpawn: null,
                KQ_UnitType.Char,
                vBasePOS: default,
                vPOS: default,
                vROT: default,
                bDoSpawnANI: true,
                iInstID: 0
            )
        );
        if (vUnit.OrNull() is KQ_CharacterCtrl vHero)
            return vHero;

        vUnit.OrNull()?.OnLEAVE(bEnableUI: false);
        return null;
    }

    private static KQ_CharacterDB CreateProfileRecord(KQ_BOT vPlayer)
    {
        var vRecord = KQ_CharacterDB.CreateDB(
            vPlayer.m_vBotITEMs,
            vPlayer.m_vBOTSKILLs,
            vPlayer.m_vBOTCOSTUMEs,
            vPlayer.m_vANCIENTs,
            vPlayer.m_lBotExp,
            (byte)vPlayer.m_eBotClassType,
            vPlayer.m_eGearSet
        );

        // The skills know that they are equipped, but the slots of the new record are still empty.
        foreach (var vSkill in vRecord.a_dicSKILLs.Values.Where(vSkill => vSkill.a_IsEquip))
            vRecord.EquipSkill(vSkill);

        return vRecord;
    }

    /// <summary>Runs a function whose new units start in the menu animation, with moving jiggle bones.</summary>
    protected T CreateInMenuPose<T>(Func<T> create)
    {
        var iOldSpawnAnimID = m_iSpawnAnimID;
        m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimUI;
        JiggleBoneMax.bSTATIC = false;
        try
        {
            return create();
        }
        finally
        {
            m_iSpawnAnimID = iOldSpawnAnimID;
            JiggleBoneMax.bSTATIC = true;
        }
    }
}
