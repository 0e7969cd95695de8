namespace Orvane.Game;

// All arrive in the middle. Whoever learns that somebody stands there already steps aside, as long as he has not walked
// away.
public partial class KQ_SquareUI
{
    // Metres, so that names can be read side by side.
    private const float ArmsLength = 1.7f;

    private const int PlacesInARow = 5,
        Rows = 7;

    // Their rows are bent round the fountain.
    private const float Bend = 0.2f;

    // Seconds in which all who arrive together have found their places.
    private const float Settling = 2;

    private Vector3 m_vArrival;
    private float m_fArrived;

    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        var bTogether = FindCHAR(vMSG.m_lUnitID).Exists();
        base.OnCC_ENTER(vMSG);
        if (!vMSG.m_bReply)
            MakeRoom(bTogether ? vMSG.m_lUnitID : 0);
    }

    public override void OnCC_JOYCMD(CC_JOYCMD vMSG)
    {
        base.OnCC_JOYCMD(vMSG);
        if (Time.UnscaledNow < m_fArrived + Settling)
            MakeRoom(vMSG.m_lUnitID);
    }

    private void NoteArrival() =>
        (m_vArrival, m_fArrived) = (m_vMainChar.OrNull()?.Owner.Position ?? default, Time.UnscaledNow);

    /// <param name="lArrival">Somebody who arrives at the same time. Of two the one with the smaller number may
    /// stay.</param>
    private void MakeRoom(long lArrival)
    {
        if (
            m_vMainChar.OrNull() is { IsRunning: false } vChar
            && vChar.m_lUnitID > lArrival
            && Vector3.Distance(vChar.Owner.Position, m_vArrival) < ArmsLength
            && !IsFree(vChar.Owner.Position)
        )
        {
            StepAside(vChar);
        }
    }

    private void StepAside(KQ_CharacterCtrl vChar)
    {
        for (var iPlace = 0; iPlace < PlacesInARow * Rows; iPlace++)
        {
            // To the right and to the left by turns, since the camera looks along the other axis.
            var (iRow, iStep) = (iPlace / PlacesInARow, iPlace % PlacesInARow);
            var fAside = (iStep + 1) / 2 * (iStep % 2 == 0 ? -1 : 1) + iRow % 2 * 0.5f;
            var vPoint = new Vector3(fAside, 0, MathF.Abs(fAside) * Bend - iRow) * ArmsLength;
            if (!Navigation.TryFindNearest(vPoint, 0.3f, out var vPlace) || !IsFree(vPlace))
                continue;

            // The camera goes with him, since it is no way that he walks.
            m_vCamera3D.OrNull()?.Owner.Position += vPlace - vChar.Owner.Position;
            vChar.ResetPOS(vPlace);
            m_vArrival = vChar.Owner.Position;
            m_vNetstick.SendCC_JOYCMD(vChar);
            return;
        }
    }

    private bool IsFree(Vector3 vPlace)
    {
        foreach (var vOther in a_vDicCHARs.Values)
        {
            if (vOther != m_vMainChar && Vector3.Distance(vOther.Owner.Position, vPlace) < ArmsLength)
                return false;
        }

        return true;
    }
}
