using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>Lays the window where the player sees all of it and reaches its title bar.</summary>
internal static unsafe class WindowPlace
{
    private const float MonitorShare = 0.9f;

    private const int Centred = (int)SDL_WINDOWPOS_CENTERED;

    // As large as on other monitors, if it has that much room beside panels and the window's own frame.
    public static void Suit(SDL_Window* window)
    {
        var most = RoomOf(window).Size * MonitorShare / Screen.DesignSize;
        float zoom = MathF.Min(
            SDL_GetWindowDisplayScale(window) / SDL_GetWindowPixelDensity(window),
            MathF.Min(most.X, most.Y)
        );
        if (zoom == 1)
            return;
        var size = Screen.DesignSize * zoom;
        SDL_SetWindowSize(window, (int)size.X, (int)size.Y);
        SDL_SetWindowPosition(window, Centred, Centred);
    }

    /// <summary>
    /// Brings it back if it lay on a monitor that has been unplugged, perhaps while it filled another.
    /// </summary>
    public static void Fetch(SDL_Window* window)
    {
        int x,
            y;
        SDL_SyncWindow(window);
        SDL_GetWindowPosition(window, &x, &y);
        if (RoomOf(window).Contains(new Vector2(x, y) + SizeOf(window) / 2))
            return;
        int there = Centred | (int)SDL_GetPrimaryDisplay();
        SDL_SetWindowPosition(window, there, there);
    }

    public static Vector2 SizeOf(SDL_Window* window)
    {
        int width,
            height;
        SDL_GetWindowSize(window, &width, &height);
        return new Vector2(width, height);
    }

    private static Rect RoomOf(SDL_Window* window)
    {
        SDL_Rect room;
        SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &room);
        return new Rect(room.x, room.y, room.w, room.h);
    }
}
