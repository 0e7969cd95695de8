namespace Orvane.Game;

/// <summary>Keeps a camera's picture within the centred 16:9 part of the window.</summary>
public class KQ_ViewportCtrl : KQ_Component
{
    /// <summary>The camera.</summary>
    public Camera? m_vCamera;

    /// <summary>Its place within the 16:9 picture, in shares of it.</summary>
    public Rect m_vViewPort = new(0, 0, 1, 1);

    /// <summary>Narrows it in a wider window.</summary>
    public bool m_bFitW;

    /// <summary>Lowers it in a higher window.</summary>
    public bool m_bFitH;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vCamera.Exists() && (m_bFitW || m_bFitH))
            m_vCamera.Viewport = Fitted(Engine.Screen.Width, Engine.Screen.Height);
    }

    private Rect Fitted(float fWidth, float fHeight)
    {
        if (fHeight * 16 / 9 > fWidth)
        {
            var fShare = m_bFitH ? fWidth * 9 / (fHeight * 16) : 1;
            return m_vViewPort with
            {
                Y = m_vViewPort.Y * fShare + (1 - fShare) / 2,
                Height = m_vViewPort.Height * fShare,
            };
        }
        else
        {
            var fShare = m_bFitW ? fHeight * 16 / (fWidth * 9) : 1;
            return m_vViewPort with
            {
                X = m_vViewPort.X * fShare + (1 - fShare) / 2,
                Width = m_vViewPort.Width * fShare,
            };
        }
    }
}
