namespace Orvane.Game;

/// <summary>
/// An area over a figure that is shown in the scene behind a menu. The player turns the figure by dragging on the area.
/// </summary>
public class FigureRotator : KQ_Component, ITouchListener
{
    /// <summary>Parents of the figures that the area turns.</summary>
    public SceneObject[] m_vPlaces = [];

    /// <summary>Puts a figure on its place, and keeps it from moving away.</summary>
    public static void PlaceFigure(KQ_CharacterCtrl? vUnit, SceneObject? vPlace)
    {
        if (!vUnit.Exists() || !vPlace.Exists())
            return;

        vUnit.a_bUseNavMesh = false;
        vUnit.FreezePOS(bFreezeX: true, bFreezeY: true, bFreezeZ: true);
        vUnit.Owner.SetParent(vPlace, keepWorldPlacement: false);
        vUnit.Owner.Position = vPlace.Position;
        vUnit.Owner.Rotation = vPlace.Rotation;
        vUnit.ResetParticleSCALEs(KQ_Util.GetMAX(vPlace.LocalScale));
    }

    public void OnDrag(Vector2 delta)
    {
        var vTurn = Rotations.FromEuler(new Vector3(0, -delta.X, 0));
        foreach (var vPlace in m_vPlaces)
        {
            if (vPlace.Find<KQ_CharacterCtrl>().OrNull()?.Owner is { } vFigure)
                vFigure.Rotation *= vTurn;
        }
    }
}
