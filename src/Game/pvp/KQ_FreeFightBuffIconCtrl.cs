namespace Orvane.Game;

/// <summary>One buff of a player in a free fight. It stays abstract until the free fight's panel and its template are built.</summary>
public abstract partial class KQ_FreeFightBuffIconCtrl : KQ_Component
{
    /// <summary>False when the buff has no row or no picture.</summary>
    public abstract bool ResetCTRL(long lUnitID, int iBuffID, float fDuration, bool bOnBuff);
}
