using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>Chooses the size and position of the window, so that all of it is visible.</summary>
internal static unsafe class WindowPlacement
{
    /// <summary>The most of the monitor's free width and height that a new window takes.</summary>
    private const float MaxMonitorShare = 0.9f;

    private const int Centred = (int)SDL_WINDOWPOS_CENTERED;

    /// <summary>Enlarges a new window on a monitor with small pixels, and shrinks it on a small monitor.</summary>
    public static void FitToMonitor(SDL_Window* window)
    {
        float monitorZoom = SDL_GetWindowDisplayScale(window) / SDL_GetWindowPixelDensity(window);
        var maxZoom = FreeAreaOfMonitor(window).Size * MaxMonitorShare / Screen.DesignSize;
        float zoom = MathF.Min(monitorZoom, MathF.Min(maxZoom.X, maxZoom.Y));
        if (zoom == 1)
            return;
        var size = Screen.DesignSize * zoom;
        SDL_SetWindowSize(window, (int)size.X, (int)size.Y);
        SDL_SetWindowPosition(window, Centred, Centred);
    }

    /// <summary>
    /// Moves the window to the main monitor if it is not visible any more, for example because the player has unplugged
    /// a monitor.
    /// </summary>
    public static void MoveIntoView(SDL_Window* window)
    {
        int x,
            y;
        SDL_SyncWindow(window);
        SDL_GetWindowPosition(window, &x, &y);
        var middle = new Vector2(x, y) + SizeOf(window) / 2;
        if (FreeAreaOfMonitor(window).Contains(middle))
            return;
        int centredOnMainMonitor = Centred | (int)SDL_GetPrimaryDisplay();
        SDL_SetWindowPosition(window, centredOnMainMonitor, centredOnMainMonitor);
    }

    /// <summary>Returns the size of the window in the units of the desktop, which may be larger than pixels.</summary>
    public static Vector2 SizeOf(SDL_Window* window)
    {
        int width,
            height;
        SDL_GetWindowSize(window, &width, &height);
        return new Vector2(width, height);
    }

    /// <summary>Returns the area of the window's monitor that taskbars and panels leave free.</summary>
    private static Rect FreeAreaOfMonitor(SDL_Window* window)
    {
        SDL_Rect area;
        SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &area);
        return new Rect(area.x, area.y, area.w, area.h);
    }
}
