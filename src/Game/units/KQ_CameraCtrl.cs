namespace Orvane.Game;

/// <summary>Marks the camera of a 3D screen.</summary>
public partial class KQ_CameraCtrl : KQ_Component;
