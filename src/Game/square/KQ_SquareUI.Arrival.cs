namespace Orvane.Game;

// All players arrive in the middle of the town. If somebody else is already there, the client moves its own character
// to a free place beside them, unless the player has already walked away.
public partial class KQ_SquareUI
{
    // Distance between two characters in metres. Names beside each other can then be read.
    private const float PlaceDistance = 1.7f;

    private const int PlacesPerRow = 5;
    private const int RowCount = 7;

    // The rows of places are bent, because there is a fountain in the middle of the town.
    private const float RowBend = 0.2f;

    // Players who arrive at the same time have found their places after this many seconds.
    private const float ArrivalSeconds = 2;

    private Vector3 m_vArrivalPosition;
    private float m_fArrivalTime;

    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        // If the other player is known already, both have arrived at the same time.
        var bArrivedTogether = FindCHAR(vMSG.m_lUnitID).Exists();
        base.OnCC_ENTER(vMSG);
        if (!vMSG.m_bReply)
            MoveAsideIfNeeded(bArrivedTogether ? vMSG.m_lUnitID : 0);
    }

    public override void OnCC_JOYCMD(CC_JOYCMD vMSG)
    {
        base.OnCC_JOYCMD(vMSG);
        var bHasJustArrived = Time.UnscaledNow < m_fArrivalTime + ArrivalSeconds;
        if (bHasJustArrived)
            MoveAsideIfNeeded(vMSG.m_lUnitID);
    }

    private void NoteArrival()
    {
        m_vArrivalPosition = m_vMainChar.OrNull()?.Owner.Position ?? default;
        m_fArrivalTime = Time.UnscaledNow;
    }

    /// <summary>Moves the player's character to a free place if somebody else is at its own.</summary>
    /// <param name="lOtherPlayer">
    /// A player who has arrived at the same time, or 0. Of two such players, only the one with the higher ID moves.
    /// </param>
    private void MoveAsideIfNeeded(long lOtherPlayer)
    {
        if (m_vMainChar.OrNull() is not { IsRunning: false } vChar || vChar.m_lUnitID <= lOtherPlayer)
            return;

        var vPosition = vChar.Owner.Position;
        var bHasWalkedAway = Vector3.Distance(vPosition, m_vArrivalPosition) >= PlaceDistance;
        if (!bHasWalkedAway && !IsFree(vPosition))
            MoveToFreePlace(vChar);
    }

    /// <summary>Moves the character to the first free place, and tells the other players.</summary>
    private void MoveToFreePlace(KQ_CharacterCtrl vChar)
    {
        const float fMaxDistanceToGround = 0.3f;

        for (var i = 0; i < PlacesPerRow * RowCount; i++)
        {
            var bIsOnGround = Navigation.TryFindNearest(PlaceAt(i), fMaxDistanceToGround, out var vPlace);
            if (!bIsOnGround || !IsFree(vPlace))
                continue;

            // Moves the camera at once, too. It would otherwise follow slowly, as if the character had walked.
            m_vCamera3D.OrNull()?.Owner.Position += vPlace - vChar.Owner.Position;
            vChar.ResetPOS(vPlace);
            m_vArrivalPosition = vChar.Owner.Position;
            m_vNetstick.SendCC_JOYCMD(vChar);
            return;
        }
    }

    /// <summary>
    /// Returns a place in the middle of the town. Places alternate between the right and the left side, and every
    /// second row is shifted by half a place.
    /// </summary>
    private static Vector3 PlaceAt(int iIndex)
    {
        var iRow = iIndex / PlacesPerRow;
        var iColumn = iIndex % PlacesPerRow;
        var iSide = iColumn % 2 == 0 ? -1 : 1;
        var fRowShift = iRow % 2 * 0.5f;
        var fX = (iColumn + 1) / 2 * iSide + fRowShift;
        var fZ = MathF.Abs(fX) * RowBend - iRow;
        return new Vector3(fX, 0, fZ) * PlaceDistance;
    }

    /// <summary>Returns whether no other character is near a place.</summary>
    private bool IsFree(Vector3 vPlace)
    {
        foreach (var vOther in a_vDicCHARs.Values)
        {
            if (vOther != m_vMainChar && Vector3.Distance(vOther.Owner.Position, vPlace) < PlaceDistance)
                return false;
        }

        return true;
    }
}
