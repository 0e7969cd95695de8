namespace Orvane.Game;

// All arrive in the same few places. Whoever learns that somebody stands there already steps aside, as long as he has not moved.
public partial class KQ_SquareUI
{
    // Metres, so that names can be read side by side.
    private const float ArmsLength = 1.7f;

    private const int PlacesInARow = 7, Rows = 5;

    // Their rows are bent round the fountain.
    private const float Bend = 0.2f;

    private Vector3 m_vArrival;

    public override void OnCC_ENTER(CC_ENTER vMSG)
    {
        base.OnCC_ENTER(vMSG);
        if (!vMSG.m_bReply && m_vMainChar.OrNone() is { } vChar && vChar.Owner.Position == m_vArrival && !IsFree(m_vArrival))
            StepAside(vChar);
    }

    private void StepAside(KQ_CharacterCtrl vChar)
    {
        for (var iPlace = 0; iPlace < PlacesInARow * Rows; iPlace++)
        {
            // To the right and to the left by turns, since the camera looks along the other axis.
            var (iRow, iStep) = (iPlace / PlacesInARow, iPlace % PlacesInARow);
            var fAside = (iStep + 1) / 2 * (iStep % 2 == 0 ? -1 : 1) + iRow % 2 * 0.5f;
            var vAway = new Vector3(fAside, 0, MathF.Abs(fAside) * Bend - iRow) * ArmsLength;
            if (!Navigation.Nearest(m_vArrival + vAway, 0.3f, out var vPlace) || !IsFree(vPlace))
                continue;

            // The camera goes with him, since it is no way that he walks.
            m_vCamera3D.OrNone()?.Owner.Position += vPlace - m_vArrival;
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
