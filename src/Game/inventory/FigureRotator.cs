namespace Orvane.Game;

/// <summary>
/// The touch area over a figure that stands in the scene behind a menu. Dragging on it turns the figure.
/// </summary>
public class FigureRotator : KQ_Component, ITouchListener
{
    /// <summary>Where the figures stand that it turns.</summary>
    public SceneObject[] m_vPlaces = [];

    /// <summary>Stands a unit on its place, where it stays.</summary>
    public static void PlaceFigure(KQ_CharacterCtrl? vUnit, SceneObject? vPlace)
    {
        if (!vUnit.Exists() || !vPlace.Exists())
            return;

        vUnit.a_bUseNavMesh = false;
        vUnit.FreezePOS(true, true, true);
        vUnit.Owner.SetParent(vPlace, keepWorldPlacement: false);
        (vUnit.Owner.Position, vUnit.Owner.Rotation) = (vPlace.Position, vPlace.Rotation);
        vUnit.ResetParticleSCALEs(KQ_Util.GetMAX(vPlace.LocalScale));
    }

    public void OnDrag(Vector2 delta)
    {
        foreach (var vPlace in m_vPlaces)
        {
            if (vPlace.Find<KQ_CharacterCtrl>().OrNull()?.Owner is { } vFigure)
                vFigure.Rotation *= Rotations.FromEuler(new Vector3(0, -delta.X, 0));
        }
    }
}
