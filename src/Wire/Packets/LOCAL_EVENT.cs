namespace P6NetLib;

/// <summary>The ids below the game's messages: events of a session and the two keep-alive messages.</summary>
public enum LOCAL_EVENT
{
    SESSION_ACCEPT = 1,
    SESSION_CONNECT,
    SESSION_CLOSE,
    SESSION_RECV,
    SESSION_CHECK,
    SESSION_ALIVE_REQ,
    SESSION_ALIVE_ACK,
    TIMER_NOTICE,
}
