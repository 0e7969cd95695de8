namespace P6NetLib;

/// <summary>
/// Ids that are lower than those of the game's messages: events of a session, which are never sent, and the two
/// messages that keep a connection alive.
/// </summary>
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
