/*
 * Builds a hero for display from another player's data. CreateCopy fills a new record, spawns a
 * unit from it through InMenuPose, then turns off its navigation mesh and copies the names and
 * guild symbol.
 */
namespace Orvane.Game;

// Figures that only stand to be looked at.
public partial class KQ_UIBaseEx
{
    /// <summary>Another player's hero, for his profile.</summary>
    protected KQ_CharacterCtrl? CreateCopy(KQ_BOT vWho)
    {
        if (KQ_ClassData.GetClassData(vWho.m_eBotClassType) == null)
            return null;

        var vRecord = KQ_CharacterDB.CreateDB(
            vWho.m_vBotITEMs, vWho.m_vBOTSKILLs, vWho.m_vBOTCOSTUMEs, vWho.m_vANCIENTs, vWho.m_lBotExp, (byte)vWho.m_eBotClassType,
            vWho.m_eGearSet);
        // The skills are already flagged as equipped, but the new record's slots are still empty
        // until EquipSkill fills them.
        foreach (var vSkill in vRecord.a_dicSKILLs.Values.Where(vSkill => vSkill.a_IsEquip))
            vRecord.EquipSkill(vSkill);

        var vUnit = InMenuPose(() => CreateUnit(vRecord, null, KQ_UnitType.Char, default, default, default, true, 0));
        if (vUnit.OrNone() is not KQ_CharacterCtrl vCopy)
        {
            // A unit of another type is removed again, so that it isn't left behind when the
            // caller gets null.
            vUnit.OrNone()?.OnLEAVE(false);
            return null;
        }

        vCopy.a_bUseNavMesh = false;
        vCopy.m_strNickName = vWho.m_strBotNickName;
        (vCopy.m_strGuildName, vCopy.m_iGuildSymbolID) = (vWho.m_strGuildName, vWho.m_iGuildSymbolID);
        vCopy.a_vDynamicGaugeCtrl.OrNone()?.ExeuteDeleteDelegate();
        return vCopy;
    }

    protected T InMenuPose<T>(Func<T> create)
    {
        var iUsual = m_iSpawnAnimID;
        (m_iSpawnAnimID, JiggleBoneMax.bSTATIC) = (KQ_AnimatableUnit.m_iAnimUI, false);
        // The finally block also runs if create throws, so later units don't spawn in the menu
        // pose.
        try
        {
            return create();
        }
        finally
        {
            (m_iSpawnAnimID, JiggleBoneMax.bSTATIC) = (iUsual, true);
        }
    }
}
