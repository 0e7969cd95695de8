namespace Orvane.Game;

// The players in the scene, by the id under which the room knows them.
public partial class KQ_UIBaseMMO
{
    protected readonly OrderedDictionary<long, KQ_CharacterCtrl> m_dicCHARs = [];

    /// <summary>Host and mercenary skill matter only in a stage.</summary>
    public virtual void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        if (vChar.Exists())
            m_dicCHARs[vChar.m_lUnitID] = vChar;
    }

    public virtual void UnRegCHAR(long lUnitID) => m_dicCHARs.Remove(lUnitID);

    public virtual KQ_CharacterCtrl? FindCHAR(long lUnitID) => m_dicCHARs.GetValueOrDefault(lUnitID).OrNone();
}
