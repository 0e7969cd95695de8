in vec2 vUv;
in vec4 vColor;
out vec4 result;

uniform sampler2D picture;

void main() {
    result = texture(picture, vUv) * vColor;

    // In front of the subject, effects are nearly invisible, so that the subject stays visible. Effects at its feet stay as they are.
    if (gl_FragCoord.z < SUBJECT_FRONT) {
        vec2 fromSubject = (gl_FragCoord.xy - SUBJECT) / SUBJECT_RADIUS * vec2(SUBJECT_SLIMNESS, 1.0);
        float aboveFeet = smoothstep(0.0, 0.15, (gl_FragCoord.y - SUBJECT_FEET) / SUBJECT_RADIUS);
        result *= 1.0 - 0.88 * aboveFeet * (1.0 - smoothstep(0.4, 0.9, length(fromSubject)));
    }
}
