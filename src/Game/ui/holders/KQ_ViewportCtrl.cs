namespace Orvane.Game;

/// <summary>
/// Keeps the picture of a camera at 16:9. If the window has another shape, the picture is centred and the rest stays
/// empty.
/// </summary>
public class KQ_ViewportCtrl : KQ_Component
{
    /// <summary>The camera.</summary>
    public Camera? m_vCamera;

    /// <summary>The part of the 16:9 picture that the camera fills, from 0 to 1.</summary>
    public Rect m_vViewPort = new(0, 0, 1, 1);

    /// <summary>True to leave space at the sides if the window is wider than 16:9.</summary>
    public bool m_bFitW;

    /// <summary>True to leave space above and below if the window is higher than 16:9.</summary>
    public bool m_bFitH;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vCamera.Exists() && (m_bFitW || m_bFitH))
            m_vCamera.Viewport = FitViewport(Engine.Screen.Width, Engine.Screen.Height);
    }

    /// <summary>
    /// Returns the part of the window that the camera fills, from 0 to 1. If the window is higher than 16:9 and m_bFitH
    /// is set, or wider and m_bFitW is set, the picture keeps 16:9 in the middle, and the rest stays empty.
    /// </summary>
    private Rect FitViewport(float fWidth, float fHeight)
    {
        var bWindowIsTooHigh = fHeight * 16 / 9 > fWidth;
        var fUsedHeight = bWindowIsTooHigh && m_bFitH ? fWidth * 9 / (fHeight * 16) : 1;
        var fUsedWidth = !bWindowIsTooHigh && m_bFitW ? fHeight * 16 / (fWidth * 9) : 1;
        return new Rect(
            m_vViewPort.X * fUsedWidth + (1 - fUsedWidth) / 2,
            m_vViewPort.Y * fUsedHeight + (1 - fUsedHeight) / 2,
            m_vViewPort.Width * fUsedWidth,
            m_vViewPort.Height * fUsedHeight
        );
    }
}
